// What updates need of the system: a file over HTTP, the proof of who made it, and a program that unpacks it. All of it
// blocks: for workers.
#pragma once
#include "host/types.h"

#include <atomic>
#include <cstdio>
#include <span>
#include <string>
#include <string_view>

struct HttpServer {
    std::string host;
    u16 port = 443;
    bool secure = true;
};

// What a worker has done so far. The interface thread reads it while it draws.
struct UpdateProgress {
    enum Stage { downloading, checking, replacing };
    std::atomic<Stage> stage = downloading;
    std::atomic<u64> done = 0, total = 0;  // bytes; a total of 0 is not known yet

    void start() { stage = downloading, done = 0, total = 0; }
};

struct HttpGet {
    HttpServer server;
    std::string path;
    u64 most_bytes;       // a longer body fails
    std::string headers;  // each with its line end
    UpdateProgress* progress = nullptr;
};

// The answer's status, whose body is read when it is 200. 0: nobody answered, or the body did not come whole.
int update_http_get(const HttpGet&, std::string& body);
int update_http_get(const HttpGet&, std::FILE* file, std::string& sha256);

// `signature` is Base64 of the 64 bytes r and s, `key` a key as release_settings.h has it, decoded.
bool update_signature_valid(std::string_view text, std::string_view signature, std::span<const u8> key);

std::string update_tar_program();  // Windows' own; empty: there is none
