#include "tests/launcher/windows/release_server.h"

#include "host/files.h"
#include "host/windows/sha256.h"
#include "tests/windows/windows_test.h"

#include <winsock2.h>
#include <bcrypt.h>
#include <wincrypt.h>

#include <utility>

ReleaseServer::ReleaseServer() {
    WSADATA data;
    WSAStartup(MAKEWORD(2, 2), &data);
    listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    int size = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    listen(listener, 8);
    set_environment(L"VG_UPDATE_SERVER", "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)));

    BCRYPT_ALG_HANDLE algorithm;
    EXPECT_EQ(BCryptOpenAlgorithmProvider(&algorithm, BCRYPT_ECDSA_P256_ALGORITHM, nullptr, 0), 0);
    EXPECT_EQ(BCryptGenerateKeyPair(algorithm, &key, 256, 0), 0);
    EXPECT_EQ(BCryptFinalizeKeyPair(key, 0), 0);
    u8 blob[72];
    ULONG written = 0;
    EXPECT_EQ(BCryptExportKey(key, nullptr, BCRYPT_ECCPUBLIC_BLOB, blob, sizeof blob, &written, 0), 0);
    EXPECT_EQ(written, sizeof blob);
    files_write(test_folder() + "key", blob);
    set_environment(L"VG_UPDATE_TEST_KEY", test_folder() + "key");
    thread = std::thread([this] { serve(); });
}

ReleaseServer::~ReleaseServer() {
    closesocket(listener);
    thread.join();
    BCryptDestroyKey(key);
    for (const wchar_t* name : {L"VG_UPDATE_SERVER", L"VG_UPDATE_TEST_KEY"}) set_environment(name, "");
}

void ReleaseServer::answer(const std::string& path, const std::string& body, int status, std::size_t cut_off) {
    const std::lock_guard lock(mutex);
    answers[path] = {status, body, cut_off};
}

std::vector<std::string> ReleaseServer::take_requests() {
    const std::lock_guard lock(mutex);
    return std::exchange(requests, {});
}

std::string ReleaseServer::sign(const std::string& text) const {
    Sha256 hash;
    hash.add({reinterpret_cast<const u8*>(text.data()), text.size()});
    std::array<u8, 32> digest;
    u8 signature[64];
    ULONG size = 0;
    EXPECT_TRUE(hash.finish(digest));
    EXPECT_EQ(BCryptSignHash(key, nullptr, digest.data(), ULONG(digest.size()), signature, sizeof signature, &size, 0),
              0);
    char base64[128];
    DWORD length = sizeof base64;
    CryptBinaryToStringA(signature, size, CRYPT_STRING_BASE64, base64, &length);
    return {base64, length};
}

void ReleaseServer::serve() {
    for (SOCKET client; (client = accept(listener, nullptr, nullptr)) != INVALID_SOCKET; closesocket(client))
        serve_one(client);
}

void ReleaseServer::serve_one(std::uintptr_t client) {
    std::string request;
    char block[4096];
    while (request.find("\r\n\r\n") == request.npos) {
        const int size = recv(client, block, sizeof block, 0);
        if (size <= 0) return;
        request.append(block, std::size_t(size));
    }
    Answer answer{404, "", 0};
    {
        const std::lock_guard lock(mutex);
        requests.push_back(request);
        const std::size_t path = request.find(' ') + 1;
        if (const auto found = answers.find(request.substr(path, request.find(' ', path) - path));
            found != answers.end())
            answer = found->second;
    }
    const std::string reply =
        "HTTP/1.1 " + std::to_string(answer.status) +
        " .\r\nConnection: close\r\nContent-Length: " + std::to_string(answer.body.size() + answer.cut_off) +
        "\r\n\r\n" + answer.body;
    for (std::size_t sent = 0; sent < reply.size();) {
        const int size = send(client, reply.data() + sent, int(std::min<std::size_t>(reply.size() - sent, 65536)), 0);
        if (size <= 0) return;
        sent += std::size_t(size);
    }
    shutdown(client, SD_SEND);
    recv(client, block, sizeof block, 0);  // until the other side has read it all
}
