// A CD-ROM XA sector as it lies on a disc, and sound packed into sectors.
#pragma once
#include "tools/disc/disc_builder.h"

constexpr unsigned kRawSize = 2352, kDataSize = 2048, kSoundData = 2304;

struct Subheader {
    std::uint8_t file, channel, submode, coding;
};
enum Submode : std::uint8_t {
    kRecordEnd = 0x01,
    kAudio = 0x04,
    kData = 0x08,
    kForm2 = 0x20,
    kRealTime = 0x40,
    kFileEnd = 0x81
};

// `data` is 2048 bytes, or 2324 for form 2; less is filled up with zeros. Adds the sector to `track`.
void add_sector(DiscBuilder::Bytes& track, Subheader subheader, const std::uint8_t* data, std::size_t size);

// The tune as the data of sound sectors, kSoundData bytes each.
std::vector<DiscBuilder::Bytes> encode_xa(const DiscBuilder::Samples& samples, XaFormat format);
std::uint8_t xa_coding(XaFormat format);
