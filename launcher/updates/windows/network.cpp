/*
 * Downloads over WinHTTP, checks signatures with the cryptography of Windows, and finds the
 * system's tar. Both downloads go through http_get, which hands the body on chunk by chunk to a
 * function that gathers it in a string, or hashes it and writes it to a file. A body that breaks
 * off leaves its first part with the caller, so the returned status decides whether the result
 * counts: 200 means that all of it was taken, 0 that something failed on the way.
 */
#include "launcher/updates/network.h"

#include "host/files.h"
#include "host/windows/sha256.h"
#include "host/windows/wide.h"

#include <windows.h>
#include <bcrypt.h>
#include <wincrypt.h>
#include <winhttp.h>

#include <algorithm>
#include <functional>
#include <memory>

namespace {

struct CloseHttp {
    void operator()(void* handle) const { WinHttpCloseHandle(handle); }
};
using Http = std::unique_ptr<void, CloseHttp>;

// WinHTTP counts the buffer's size in bytes here, not in characters. The status code comes as text
// as well, and is read through this too.
u64 header_number(HINTERNET request, DWORD header) {  // 0: the answer has none
    wchar_t digits[32];
    DWORD size = sizeof digits;
    if (!WinHttpQueryHeaders(request, header, WINHTTP_HEADER_NAME_BY_INDEX, digits, &size, WINHTTP_NO_HEADER_INDEX))
        return 0;
    return std::wcstoull(digits, nullptr, 10);
}

using Taker = std::function<bool(std::span<const u8>)>;

// The limit is tested before a chunk is handed on, so the taker gets no more than most_bytes in
// all. Progress moves only after the taker has accepted the chunk.
bool read_body(HINTERNET request, const HttpGet& get, const Taker& take) {
    const u64 length = header_number(request, WINHTTP_QUERY_CONTENT_LENGTH);
    if (get.progress) get.progress->total = length;
    std::vector<u8> chunk(65536);
    for (u64 done = 0;;) {
        DWORD size = 0;
        if (!WinHttpReadData(request, chunk.data(), DWORD(chunk.size()), &size)) return false;
        // A length of 0 also means that the server named none; then the end of the data is
        // accepted as it comes. With a length of 1000, an end after 700 bytes is a failure.
        if (size == 0) return length == 0 || done == length;  // or the connection broke
        done += size;
        if (done > get.most_bytes || !take({chunk.data(), size})) return false;
        if (get.progress) get.progress->done = done;
    }
}

int http_get(const HttpGet& get, const Taker& take) {
    if (get.server.host.empty()) return 0;  // nobody is to be asked
    const Http session(WinHttpOpen(L"VornGommelsLauncher", WINHTTP_ACCESS_TYPE_AUTOMATIC_PROXY, WINHTTP_NO_PROXY_NAME,
                                   WINHTTP_NO_PROXY_BYPASS, 0));
    if (!session) return 0;
    const Http connection(WinHttpConnect(session.get(), wide(get.server.host).c_str(), get.server.port, 0));
    if (!connection) return 0;
    // Declared last and so closed first: request, then connection, then session.
    const Http request(WinHttpOpenRequest(connection.get(), L"GET", wide(get.path).c_str(), nullptr, WINHTTP_NO_REFERER,
                                          WINHTTP_DEFAULT_ACCEPT_TYPES, get.server.secure ? WINHTTP_FLAG_SECURE : 0));
    if (!request) return 0;
    WinHttpSetTimeouts(request.get(), 10000, 10000, 10000, 30000);
    const std::wstring headers = wide(get.headers);
    if (!WinHttpSendRequest(request.get(), headers.empty() ? WINHTTP_NO_ADDITIONAL_HEADERS : headers.c_str(),
                            DWORD(headers.size()), WINHTTP_NO_REQUEST_DATA, 0, 0, 0) ||
        !WinHttpReceiveResponse(request.get(), nullptr))
        return 0;
    const int status = int(header_number(request.get(), WINHTTP_QUERY_STATUS_CODE));
    // A 404 comes back as 404 with its body unread; a 200 whose body fails comes back as 0.
    return status != 200 || read_body(request.get(), get, take) ? status : 0;
}

struct CloseAlgorithm {
    void operator()(void* handle) const { BCryptCloseAlgorithmProvider(handle, 0); }
};
struct DestroyKey {
    void operator()(void* handle) const { BCryptDestroyKey(handle); }
};

}  // namespace

int update_http_get(const HttpGet& get, std::string& body) {
    return http_get(get, [&](std::span<const u8> bytes) {
        body.append(bytes.begin(), bytes.end());
        return true;
    });
}

// A short write ends the download with 0. The checksum is filled in whatever the status, and
// stands for the whole file only with 200.
int update_http_get(const HttpGet& get, std::FILE* file, std::string& sha256) {
    Sha256 hash;
    const int status = http_get(get, [&](std::span<const u8> bytes) {
        hash.add(bytes);
        return std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    });
    sha256 = hash.hex();
    return status;
}

bool update_signature_valid(std::string_view text, std::string_view signature, std::span<const u8> key) {
    std::string base64(signature);
    // Line breaks and blanks go first, so that the limit counts base64 signs alone. 128 of them
    // make 96 bytes at most, which is the size of the buffer below.
    std::erase_if(base64,
                  [](char sign) { return std::string_view(" \t\r\n\v\f").find(sign) != std::string_view::npos; });
    if (base64.empty() || base64.size() > 128) return false;
    u8 bytes[96];
    DWORD size = sizeof bytes;
    if (!CryptStringToBinaryA(base64.c_str(), DWORD(base64.size()), CRYPT_STRING_BASE64, bytes, &size, nullptr,
                              nullptr) ||
        size != 64)
        return false;

    Sha256 hash;
    hash.add({reinterpret_cast<const u8*>(text.data()), text.size()});
    std::array<u8, 32> digest;
    BCRYPT_ALG_HANDLE algorithm;
    if (!hash.finish(digest) || BCryptOpenAlgorithmProvider(&algorithm, BCRYPT_ECDSA_P256_ALGORITHM, nullptr, 0) != 0)
        return false;
    const std::unique_ptr<void, CloseAlgorithm> close(algorithm);
    BCRYPT_KEY_HANDLE handle;
    if (BCryptImportKeyPair(algorithm, nullptr, BCRYPT_ECCPUBLIC_BLOB, &handle, const_cast<u8*>(key.data()),
                            ULONG(key.size()), 0) != 0)
        return false;
    // Declared after the provider's guard, so the key is destroyed before its provider is closed.
    const std::unique_ptr<void, DestroyKey> destroy(handle);
    return BCryptVerifySignature(handle, nullptr, digest.data(), ULONG(digest.size()), bytes, size, 0) == 0;
}

std::string update_tar_program() {
    wchar_t folder[MAX_PATH];
    const UINT size = GetSystemDirectoryW(folder, MAX_PATH);
    // Where the buffer is too small, the call returns the size it needs, so a large answer is a
    // failure too.
    if (size == 0 || size >= MAX_PATH) return {};
    const std::string program = utf8(folder) + "\\tar.exe";
    return files_exists(program) ? program : "";
}
