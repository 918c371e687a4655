// A port of this machine, opened in the home router so that players elsewhere reach it. Every call talks to the router
// and waits for it: seconds, where it is silent.
#pragma once
#include "online/ports/port_control.h"
#include "online/ports/upnp.h"

#include <atomic>

class RouterPort {
public:
    RouterPort(u16 port, const std::atomic<bool>& is_unwanted) : port_(port), is_unwanted_(is_unwanted) {}

    std::string open();                               // or for longer, if it is open; what the player reads about it
    s64 renew_after() const { return renew_after_; }  // seconds; 0: never
    bool is_open() const { return way_ != none; }
    void close();

private:
    enum Way { none, upnp, pcp, nat_pmp };

    std::optional<HttpUrl> find_description() const;
    std::string open_by_upnp();
    std::string open_by_port_control(Way before);
    HttpAnswer ask_service(const std::string& action, const std::string& arguments) const;
    PortGrant ask_pcp(u32 lifetime) const;
    PortGrant ask_nat_pmp(u32 lifetime) const;
    std::string text(u32 host, u16 port, const char* way) const;

    const u16 port_;
    const std::atomic<bool>& is_unwanted_;
    Way way_ = none;
    s64 renew_after_ = 0;
    bool is_refused_ = false;
    u32 own_host_ = 0;
    UdpAddress gateway_;  // host 0: not known
    bool asks_everybody_ = true;
    UpnpService service_;
    PortNonce nonce_{};
};

u32 router_host();  // through which the internet is reached; 0: not known
