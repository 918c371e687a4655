// Raw DEFLATE streams (RFC 1951), as ZIP archives and PNG pictures hold them.
#pragma once
#include "host/types.h"

#include <span>
#include <vector>

// Whoever unpacks knows the size that must come out. False: the stream is damaged, or unpacks to another size. What
// follows the final block is ignored.
bool package_inflate(std::span<const u8> packed, std::span<u8> out);

// The same into new bytes, which are only made when the stream can be long enough to fill them.
bool package_inflate_buffer(std::span<const u8> packed, std::vector<u8>& out, std::size_t size);
