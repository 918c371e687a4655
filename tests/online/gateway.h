// A home router for tests, on an address of this machine: it opens ports by UPnP, PCP and NAT-PMP, as far as it is
// told.
#pragma once
#include "host/text.h"
#include "online/ports/port_control.h"
#include "online/ports/upnp.h"

#include <atomic>
#include <mutex>
#include <set>
#include <thread>

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

struct GatewayWays {
    bool upnp = false, pcp = false, nat_pmp = false;
    bool only_for_ever = false;       // UPnP, and no leases
    bool refuses = false;             // UPnP
    bool floods = false;              // UPnP: its description has no end
    std::string host = "198.18.3.4";  // on the other side
    u16 shift = 0;                    // what others have to add to the port's number
    u32 lifetime = 7200;
};

class Gateway {
public:
    explicit Gateway(GatewayWays ways) : ways_(std::move(ways)) {
        control_.open({host_, 0});
        if (ways_.upnp) search_.open({host_, kUpnpEverybody.port});
        if (ways_.upnp) listen();
        thread_ = std::thread([this] { run(); });
    }
    ~Gateway() {
        stops_ = true;
        thread_.join();
        if (web_ >= 0) close(web_);
    }
    Gateway(const Gateway&) = delete;

    std::string address() const { return udp_text({host_, control_.port()}); }  // for VG_GATEWAY
    std::string description() const { return "http://" + udp_text({host_, web_port_}) + "/about.xml"; }
    std::set<u16> open_ports() const {
        const std::lock_guard lock(mutex_);
        return open_;
    }
    int opened() const { return opened_; }  // how often it was asked to

private:
    void run() {
        while (!stops_) {
            u8 buffer[2048];
            UdpAddress from;
            control_.wait(5);
            while (const auto size = control_.receive(buffer, from)) {
                const std::vector<u8> answer = answer_datagram({buffer, *size});
                if (answer.empty()) continue;
                control_.send(from, std::vector<u8>(answer.size(), 0xFF));  // nobody's
                control_.send(from, answer);
            }
            while (search_.is_open() && search_.receive(buffer, from)) answer_search(from);
            if (const int caller = web_ < 0 ? -1 : accept(web_, nullptr, nullptr); caller >= 0) answer_call(caller);
        }
    }

    void open(u16 port) {
        const std::lock_guard lock(mutex_);
        open_.insert(port);
        ++opened_;
    }
    void shut(u16 port) {
        const std::lock_guard lock(mutex_);
        open_.erase(port);
    }

    // --- PCP and NAT-PMP --------------------------------------------------------------------------------------------

    static u32 number(std::span<const u8> bytes, std::size_t at, int size) {
        u32 value = 0;
        for (int i = 0; i < size; ++i) value = value << 8 | bytes[at + std::size_t(i)];
        return value;
    }
    static void put(std::vector<u8>& out, std::size_t at, u32 value, int size) {
        for (int i = size - 1; i >= 0; --i, value >>= 8) out[at + std::size_t(i)] = u8(value);
    }
    std::vector<u8> answer_datagram(std::span<const u8> request) {
        std::vector<u8> answer(request.begin(), request.end());
        const bool is_pcp = request.size() == 60 && request[0] == 2;
        if (is_pcp && !ways_.pcp) return ways_.nat_pmp ? std::vector<u8>{0, 0x81, 0, 1} : std::vector<u8>();
        if (!is_pcp && !ways_.nat_pmp) return {};
        const u32 host = udp_read_host(ways_.host).value_or(0);
        if (request.size() == 2) {
            answer = {0, 0x80, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0};
            put(answer, 8, host, 4);
            return answer;
        }
        const u16 port = u16(number(request, is_pcp ? 40 : 4, 2));
        const bool opens = number(request, is_pcp ? 4 : 8, 4);
        opens ? open(port) : shut(port);
        answer[1] |= 0x80;
        if (is_pcp) {
            put(answer, 42, port + ways_.shift, 2);
            put(answer, 56, host, 4);
        } else {
            answer = {0, 0x81, 0, 0, 0, 0, 0, 1, request[4], request[5], 0, 0, 0, 0, 0, 0};
            put(answer, 10, port + ways_.shift, 2);
        }
        put(answer, is_pcp ? 4 : 12, opens ? ways_.lifetime : 0, 4);
        return answer;
    }

    // --- UPnP -------------------------------------------------------------------------------------------------------

    void listen() {
        web_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(host_);
        socklen_t size = sizeof address;
        bind(web_, reinterpret_cast<sockaddr*>(&address), size);
        ::listen(web_, 8);
        getsockname(web_, reinterpret_cast<sockaddr*>(&address), &size);
        web_port_ = ntohs(address.sin_port);
    }
    void answer_search(UdpAddress from) {
        for (const u32 host : {kLoopback, host_})  // the first speaks for somebody else
            search_.send(from,
                         "HTTP/1.1 200 OK\r\nSt: urn:schemas-upnp-org:service:WANIPConnection:1\r\nLocation: http://" +
                             udp_text({host, web_port_}) + "/about.xml\r\n\r\n");
    }
    void answer_call(int caller) {
        std::string request;
        char piece[4096];
        const auto is_whole = [&] {
            const std::size_t head_end = request.find("\r\n\r\n");
            return head_end != request.npos &&
                   request.size() >= head_end + 4 + std::size_t(text_number(http_header(request, "Content-Length")));
        };
        while (!is_whole()) {
            const ssize_t size = recv(caller, piece, sizeof piece, 0);
            if (size <= 0) break;
            request.append(piece, std::size_t(size));
        }
        const std::string answer = ways_.floods ? std::string(4096, 'x') : answer_request(request);
        while (send(caller, answer.data(), answer.size(), MSG_NOSIGNAL) > 0 && ways_.floods && !stops_) {
        }
        close(caller);
    }
    std::string answer_request(const std::string& request) {
        const auto chunk = [](const std::string& text) {
            char size[16];
            std::snprintf(size, sizeof size, "%zX;x=1\r\n", text.size());
            return size + text + "\r\n";
        };
        if (request.starts_with("GET /about.xml "))
            return "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n" +
                   chunk("<root><service><serviceType>urn:schemas-upnp-org:service:WANIPConn") +
                   chunk("ection:1</serviceType><controlURL>control</controlURL></service></root>") + "0\r\n\r\n";
        const u16 port = u16(text_number(xml_text(request, "NewExternalPort")));
        const std::string_view action = http_header(request, "SOAPAction");
        const bool is_lease = xml_text(request, "NewLeaseDuration") != "0";
        if (!request.starts_with("POST /control ") || ways_.refuses) return "HTTP/1.1 500 No\r\n\r\n";
        if (action.ends_with("#AddPortMapping\"")) {
            if (is_lease && ways_.only_for_ever) return "HTTP/1.1 500 No\r\n\r\n";
            open(port);
        }
        if (action.ends_with("#DeletePortMapping\"")) shut(port);
        return "HTTP/1.1 200 OK\r\n\r\n<NewExternalIPAddress>" + ways_.host + "</NewExternalIPAddress>";
    }

    const GatewayWays ways_;
    const u32 host_ = 0x7F000000u | 0x10000u | (u32(getpid()) & 0xFFFF);  // of its own, for tests side by side
    UdpSocket control_, search_;
    int web_ = -1;
    u16 web_port_ = 0;
    mutable std::mutex mutex_;
    std::set<u16> open_;
    std::atomic<int> opened_ = 0;
    std::atomic<bool> stops_ = false;
    std::thread thread_;
};
