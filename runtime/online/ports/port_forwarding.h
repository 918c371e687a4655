// Keeps a port of this machine open in the home router for as long as it lives, on a thread of its own.
#pragma once
#include "host/types.h"

#include <memory>
#include <string>

class PortForwarding {
public:
    explicit PortForwarding(u16 port);
    PortForwarding(PortForwarding&&) = default;
    PortForwarding& operator=(PortForwarding&&) = delete;
    ~PortForwarding();  // the router closes the port; nobody waits for it

    std::string status() const;  // for the player; empty: the router has not answered yet

    void stop();
    bool is_over() const;  // nothing is left in the router

private:
    struct Job;
    std::shared_ptr<Job> job_;
};
