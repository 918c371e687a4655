#pragma once
#include "host/types.h"

#include <array>
#include <span>
#include <string>

class Sha256 {
public:
    Sha256();
    ~Sha256();
    Sha256(const Sha256&) = delete;
    void add(std::span<const u8>);
    bool finish(std::array<u8, 32>& digest);  // once; false when the system has no provider
    std::string hex();                        // once: 64 lower-case digits; empty when the system has no provider

private:
    void *provider = nullptr, *hash = nullptr;
    bool good;
};

std::string sha256_hex(std::span<const u8> bytes);
