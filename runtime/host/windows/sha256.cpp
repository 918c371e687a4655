#include "host/windows/sha256.h"

#include <windows.h>
#include <bcrypt.h>

#include <cstdio>

std::string sha256_hex(std::span<const u8> bytes) {
    BCRYPT_ALG_HANDLE provider;
    if (BCryptOpenAlgorithmProvider(&provider, BCRYPT_SHA256_ALGORITHM, nullptr, 0) != 0) return {};
    u8 digest[32];
    const auto status =
        BCryptHash(provider, nullptr, 0, const_cast<u8*>(bytes.data()), ULONG(bytes.size()), digest, sizeof digest);
    BCryptCloseAlgorithmProvider(provider, 0);
    if (status != 0) return {};
    std::string hex;
    for (const u8 byte : digest) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", byte);
        hex += digits;
    }
    return hex;
}
