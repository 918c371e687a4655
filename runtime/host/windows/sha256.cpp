#include "host/windows/sha256.h"

#include <windows.h>
#include <bcrypt.h>

#include <cstdio>

Sha256::Sha256()
    : good(BCryptOpenAlgorithmProvider(&provider, BCRYPT_SHA256_ALGORITHM, nullptr, 0) == 0 &&
           BCryptCreateHash(provider, &hash, nullptr, 0, nullptr, 0, 0) == 0) {}

Sha256::~Sha256() {
    if (hash) BCryptDestroyHash(hash);
    if (provider) BCryptCloseAlgorithmProvider(provider, 0);
}

void Sha256::add(std::span<const u8> bytes) {
    good = good && BCryptHashData(hash, const_cast<u8*>(bytes.data()), ULONG(bytes.size()), 0) == 0;
}

bool Sha256::finish(std::array<u8, 32>& digest) {
    return good && BCryptFinishHash(hash, digest.data(), ULONG(digest.size()), 0) == 0;
}

std::string Sha256::hex() {
    std::array<u8, 32> digest;
    if (!finish(digest)) return {};
    std::string hex;
    for (const u8 byte : digest) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", byte);
        hex += digits;
    }
    return hex;
}

std::string sha256_hex(std::span<const u8> bytes) {
    Sha256 hash;
    hash.add(bytes);
    return hash.hex();
}
