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

    // Once a frame: routers forget a port in time. The thread cannot wait for that by itself, because Windows does not
    // count a machine's sleep in a wait. It does in clock_ms().
    void renew(s64 now);
    void stop();
    bool is_over() const;  // nothing is left in the router

private:
    struct Job;
    std::shared_ptr<Job> job_;
};
