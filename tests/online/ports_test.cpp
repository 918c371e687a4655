/*
 * Checks how a router is asked to forward a UDP port, from reading its words to keeping the port
 * open. The first tests feed texts to the HTTP and UPnP readers. The others start a Gateway, which
 * plays the router, and lead RouterPort or PortForwarding to it through an environment variable,
 * which must be set before they look for a router. Gateway tells which ports are open, so the
 * tests compare what was reported with what really happened.
 */
#include "host/clock.h"
#include "online/ports/port_forwarding.h"
#include "online/ports/router_port.h"
#include "tests/online/gateway.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr u16 kPort = 7845;

TEST(PortWords, UrlsAreReadWithCare) {
    using Url = std::optional<HttpUrl>;
    // The scheme may have capitals, a missing port is 80 and a missing path is "/". A colon behind
    // the first slash belongs to the path. Ports go from 1 to 65535. Blanks and line breaks are
    // refused because the path is put into a request, where they would begin something new.
    for (const auto& [text, url] :
         std::initializer_list<std::pair<const char*, Url>>{{"HTTP://10.0.0.1:5000", HttpUrl{"10.0.0.1", 5000, "/"}},
                                                            {"http://router/a/b:1", HttpUrl{"router", 80, "/a/b:1"}},
                                                            {"http://router:0/", {}},
                                                            {"http://router:65536/", {}},
                                                            {"http://:80/", {}},
                                                            {"https://router/", {}},
                                                            {"http://router/\r\nHost: elsewhere", {}},
                                                            {"http://router/a b", {}},
                                                            {"", {}}})
        EXPECT_EQ(http_read_url(text), url) << text;
}

TEST(PortWords, AnswersAreReadAsFarAsTheyGo) {
    // Capitals and blanks in the header must not hide that the body comes in chunks.
    const std::string chunked = "HTTP/1.1 200 OK\r\ntransfer-encoding:  Chunked \r\n\r\n";
    // Without an empty line there is no answer, and the status is 0. A chunk that is cut short is
    // dropped, and those before it stay: of "abc" and 9 bytes of which two came, "abc" is left.
    // Sixteen F are the largest number of 64 bits, which would wrap when added to a position;
    // twenty do not even fit.
    for (const auto& [text, status, body] : std::initializer_list<std::tuple<std::string, int, std::string>>{
             {"HTTP/1.1 404 No\r\n\r\nbody", 404, "body"},
             {"HTTP/1.1 200 OK\r\nbody", 0, ""},
             {"HTTP/1.1\r\n\r\n", 0, ""},
             {chunked + "3;x=1\r\nabc\r\n2\r\nde\r\n0\r\n\r\n", 200, "abcde"},
             {chunked + "3\r\nabc\r\n9\r\nde", 200, "abc"},
             {chunked + "FFFFFFFFFFFFFFFFFFFF\r\nabc", 200, ""},
             {chunked + "FFFFFFFFFFFFFFFF\r\nabc", 200, ""},
             {chunked + "3\r\nabc", 200, "abc"}}) {
        const HttpAnswer answer = http_read_answer(text);
        EXPECT_EQ(answer.status, status) << text;
        EXPECT_EQ(answer.body, body) << text;
    }
}

TEST(PortWords, ARouterSpeaksForItselfAlone) {
    const auto answer = [](const std::string& target, const std::string& location) {
        return upnp_read_answer("HTTP/1.1 200 OK\r\nLOCATION: " + location + "\r\nst: " + target + "\r\n\r\n",
                                0x0A000001);
    };
    EXPECT_TRUE(answer("urn:schemas-upnp-org:device:InternetGatewayDevice:2", "http://10.0.0.1:5000/x"));
    EXPECT_FALSE(answer("urn:schemas-upnp-org:device:MediaServer:1", "http://10.0.0.1:5000/x"));
    EXPECT_FALSE(answer("urn:schemas-upnp-org:service:WANIPConnection:1", "http://10.0.0.2:5000/x"));
    // A name is refused even if it might mean the router, because only the address that answered
    // can be compared.
    EXPECT_FALSE(answer("urn:schemas-upnp-org:service:WANIPConnection:1", "http://router:5000/x"));

    const auto service = [](const std::string& kind, const std::string& control) {
        return "<service><serviceType>urn:" + kind + ":1</serviceType><controlURL>" + control +
               "</controlURL></service>";
    };
    // The PPP service comes first in the text, so a result of "/ip" shows that WANIPConnection is
    // preferred and not merely found first. If its control URL or type is unusable, the PPP
    // service is taken instead.
    const std::string ppp = service("WANPPPConnection", "/ppp"), base = "<URLBase>http://10.0.0.1:99/base</URLBase>";
    for (const auto& [description, control] : std::initializer_list<std::pair<std::string, std::string>>{
             {ppp + service("WANIPConnection", " ip "), "5000/ip"},
             {ppp + service("WANIPConnection", ""), "5000/ppp"},
             {ppp + service("WANIPConnection", "http://10.0.0.2/ip"), "5000/ppp"},
             {ppp + service("WANIPConnection", "/\" evil"), "5000/ppp"},
             {ppp + service("\"evil\" WANIPConnection", "/ip"), "5000/ppp"},
             {base + ppp, "99/ppp"},
             {service("Layer3Forwarding", "/"), ""},
             {ppp.substr(0, ppp.size() - 3), ""}}) {
        const auto found = upnp_find_service(description, {"10.0.0.1", 5000, "/about.xml"});
        EXPECT_EQ(found ? std::to_string(found->control.port) + found->control.path : "", control) << description;
    }
}

TEST(PortWords, DamageNeverEndsInARequestToSomebodyElse) {
    const HttpUrl location{"10.0.0.1", 5000, "/about.xml"};
    const std::string whole =
        "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\nB7\r\n<URLBase>http://10.0.0.1:99/</URLBase><service>"
        "<serviceType>urn:WANIPConnection:1</serviceType><controlURL>http://10.0.0.1/control</controlURL></service>"
        "<service></service>       \r\n0\r\n\r\n";
    ASSERT_TRUE(upnp_find_service(http_read_answer(whole).body, location));
    // A fixed seed, so each run tries the same 20000 texts and a failure can be repeated.
    std::mt19937 random(1);
    for (int i = 0; i < 20'000; ++i) {
        std::string text = whole;
        // One to four changes, each either a random byte or a copy of up to 39 characters from
        // elsewhere in the text, which can double tags and addresses. The text never shrinks, so
        // the remainder by its size is always defined.
        for (u32 changes = 1 + random() % 4; changes; --changes) {
            const std::size_t at = random() % text.size(), from = random() % text.size();
            if (random() % 2) text[at] = char(random());
            else text.insert(at, text.substr(from, random() % 40));
        }
        const auto service = upnp_find_service(http_read_answer(text).body, location);
        // Finding nothing is a fine answer to a damaged text; only what is found has to point to
        // the router.
        if (!service) continue;
        EXPECT_EQ(service->control.host, location.host) << text;
        EXPECT_TRUE(http_is_plain(service->control.path) && http_is_plain(service->type)) << text;
    }
}

// PortForwarding works while the test goes on, so its status has to be polled.
void wait_until(auto condition) {
    while (!condition()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

struct RouterPorts : testing::Test {
    // Stands for a player who has not left; RouterPort gets it beside the port.
    const std::atomic<bool> no = false;
    void SetUp() override {
        if (!UdpSocket::own_host()) GTEST_SKIP() << "this machine is in no network";
    }
    // Runs after a failed or skipped test too, so the next one is not led to a gateway that is
    // gone.
    ~RouterPorts() override {
        unsetenv("VG_GATEWAY");
        unsetenv("VG_UPNP_LOCATION");
    }
};

TEST_F(RouterPorts, AreOpenedInAnyWayThatTheRouterKnows) {
    const std::string address = "public address 198.18.3.4:7845";
    const auto expect = [&](const GatewayWays& ways, const std::string& text, s64 renew_after) {
        const Gateway gateway(ways);
        setenv("VG_GATEWAY", gateway.address().c_str(), 1);
        RouterPort port(kPort, no);
        // The second round is the renewal: it must report the same and leave the one port open.
        // After a refusal there is nothing to renew.
        for (int times = 1; times <= 2; ++times) {
            EXPECT_EQ(port.open(), text);
            EXPECT_EQ(port.renew_after(), renew_after) << text;
            EXPECT_EQ(gateway.open_ports(), port.is_open() ? std::set{kPort} : std::set<u16>());
            if (!port.is_open()) break;
        }
        port.close();
        EXPECT_TRUE(gateway.open_ports().empty()) << text;
    };
    // The port is renewed after half of the lease, within 60 to 86400 seconds: a lease of 100
    // gives 60 instead of 50, and 200000 gives 86400 instead of 100000. 0 means no renewal, as for
    // a forward that lasts for ever.
    expect({.upnp = true}, address, 3600);
    expect({.upnp = true, .only_for_ever = true}, address, 0);
    expect({.upnp = true, .refuses = true}, "UPnP refused the port forward", 0);
    expect({.upnp = true, .host = "no address"}, "port forwarded", 3600);
    // UPnP refuses here, so the port has to be opened by the next way, and the text names that
    // way.
    expect({.upnp = true, .pcp = true, .refuses = true, .lifetime = 100}, address + " (PCP)", 60);
    expect({.upnp = true, .nat_pmp = true, .floods = true, .lifetime = 200'000}, address + " (NAT-PMP)", 86400);
    expect({.upnp = true, .pcp = true, .refuses = true, .host = "100.64.1.2", .shift = 1},
           "public address 100.64.1.2:7846 (PCP), another port than this one, but that router is behind another NAT "
           "(the provider's?): players outside may need the relay",
           3600);
    // Nobody can answer at port 0, so all ways fail.
    setenv("VG_GATEWAY", "127.0.0.1:0", 1);
    EXPECT_EQ(RouterPort(kPort, no).open(),
              "no UPnP or NAT-PMP on the router, forward the UDP port yourself for internet play");
}

TEST_F(RouterPorts, AreClosedWhenThePlayerLeavesDuringARenewal) {
    const Gateway gateway({.upnp = true});
    setenv("VG_GATEWAY", gateway.address().c_str(), 1);
    std::atomic<bool> has_left = false;
    RouterPort port(kPort, has_left);
    port.open();
    ASSERT_EQ(gateway.open_ports(), std::set{kPort});
    // Whatever the second open() does once the player has left, close() must still take back the
    // forward of the first.
    has_left = true;
    port.open();
    port.close();
    EXPECT_TRUE(gateway.open_ports().empty());
}

TEST_F(RouterPorts, AreOpenedAgainWhenTheMachineHasSlept) {
    constexpr s64 kHalfOfTheLease = 3'600'000;
    std::optional<Gateway> gateway;
    const auto connect = [&] {
        gateway.emplace(GatewayWays{.upnp = true});
        // Names the description itself, and does so anew each time, since a new Gateway may have
        // another address.
        setenv("VG_UPNP_LOCATION", gateway->description().c_str(), 1);
    };
    connect();
    PortForwarding port(kPort);
    wait_until([&] { return !port.status().empty(); });
    const std::string is_open = port.status();
    gateway.reset();
    // A time half a lease ahead makes the renewal due at once, without waiting an hour.
    port.renew(clock_ms() + kHalfOfTheLease);
    // The status must change before the gateway returns, or the wait for the old text below would
    // end at once and prove nothing.
    wait_until([&] { return port.status() != is_open; });  // the network is not back yet
    connect();
    port.renew(clock_ms() + kHalfOfTheLease);
    wait_until([&] { return port.status() == is_open; });
    EXPECT_EQ(gateway->open_ports(), std::set{kPort});
    port.stop();
    wait_until([&] { return port.is_over(); });
}

TEST_F(RouterPorts, TheNextRoomOpensItsPortWhenTheLastOneIsClosed) {
    const Gateway gateway({.upnp = true});
    setenv("VG_GATEWAY", gateway.address().c_str(), 1);
    std::optional<PortForwarding> first(kPort);
    // The constructor does not wait for the router, so there is no status yet.
    EXPECT_EQ(first->status(), "");
    wait_until([&] { return !first->status().empty(); });
    std::optional<PortForwarding> second(kPort);
    // The second already exists while the first still holds the port. Had it opened the port
    // before the first closed it, that closing would have taken the forward away, and the set
    // below would be empty.
    first.reset();
    wait_until([&] { return !second->status().empty(); });
    EXPECT_EQ(gateway.open_ports(), std::set{kPort});
    // Both rooms have opened the port, so the one that is open now is the second's own and not a
    // leftover.
    EXPECT_EQ(gateway.opened(), 2);
    second->stop();
    wait_until([&] { return second->is_over(); });
    EXPECT_TRUE(gateway.open_ports().empty());
}

}  // namespace
