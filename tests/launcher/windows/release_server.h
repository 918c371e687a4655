// A release service on this machine, with a key of its own. While it lives, the launcher's updates come from here.
#pragma once
#include "host/types.h"

#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class ReleaseServer {
public:
    ReleaseServer();
    ~ReleaseServer();
    ReleaseServer(const ReleaseServer&) = delete;

    void answer(const std::string& path, const std::string& body, int status = 200, std::size_t cut_off = 0);
    std::string sign(const std::string& text) const;  // Base64
    std::vector<std::string> take_requests();         // since the last call, whole

private:
    struct Answer {
        int status;
        std::string body;
        std::size_t cut_off;  // bytes that are promised and never come
    };
    void serve();
    void serve_one(std::uintptr_t client);

    std::uintptr_t listener;
    void* key;
    std::mutex mutex;
    std::map<std::string, Answer> answers;  // everything else is 404
    std::vector<std::string> requests;
    std::thread thread;
};
