/*
 * Sends one request over a fresh TCP connection and reads the answer until the other side closes.
 * The socket never blocks: each step tries first and calls wait() when the system has nothing
 * ready. One deadline, set when the Connection is made, covers connecting, sending and receiving
 * together, so a slow step leaves less time for the next. Failures before receiving give status 0.
 */
#include "host/clock.h"
#include "online/ports/http.h"
#include "online/udp.h"

#ifdef _WIN32
#include "online/windows/sockets.h"
#else
#include "online/headless/sockets.h"
#endif

#include <algorithm>
#include <array>

namespace {

constexpr s64 kLongest = 3000;
constexpr std::size_t kLargestAnswer = 256 * 1024;

// Until its deadline.
class Connection {
public:
    explicit Connection(UdpAddress to) : socket_(::socket(AF_INET, SOCK_STREAM, IPPROTO_TCP)) {
        if (!is_open()) return;
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(to.host);
        address.sin_port = htons(to.port);
        // The body runs after `deadline_` is set, which connect_to() needs for its wait. A failed
        // connection closes the socket, so is_open() tells the outcome.
        if (!sockets_never_wait(socket_) || !connect_to(address)) close();
    }
    Connection(const Connection&) = delete;
    ~Connection() { close(); }
    bool is_open() const { return socket_ != SocketHandle(-1); }

    bool send(std::string_view text) {
        while (!text.empty()) {
            const auto sent = ::send(socket_, text.data(), SocketLength(text.size()), kSendQuietly);
            // The system may take only a part of the text; the rest goes in the next round.
            if (sent > 0) text.remove_prefix(std::size_t(sent));
            else if (!sockets_would_wait() || !wait(false)) return false;
        }
        return true;
    }
    // Gives back whatever has arrived, also after a timeout or an error; http_read_answer() then
    // judges whether it has a whole head.
    std::string receive() {
        std::string text;
        std::array<char, 4096> piece;
        // Checked before each piece, so the text can pass the limit by less than one piece.
        while (text.size() < kLargestAnswer) {
            const auto size = recv(socket_, piece.data(), piece.size(), 0);
            if (size > 0) text.append(piece.data(), std::size_t(size));
            else if (size == 0 || !sockets_would_wait() || !wait(true)) break;
            // wait() is not reached while data keeps coming, so the deadline has to be checked
            // here as well.
            if (clock_ms() >= deadline_) break;
        }
        return text;
    }

private:
    bool connect_to(const sockaddr_in& address) {
        if (::connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0) return true;
        if (!sockets_would_wait() || !wait(false)) return false;
        // A socket also counts as ready when connecting has failed; only SO_ERROR tells the two
        // apart.
        int error = 0;
        SocketLength size = sizeof error;
        getsockopt(socket_, SOL_SOCKET, SO_ERROR, reinterpret_cast<char*>(&error), &size);
        return error == 0;
    }
    // True means ready or failed: the caller's next socket call finds out which. False means that
    // the deadline has passed or select() itself failed.
    bool wait(bool to_receive) const {
        fd_set ready, failed;  // Windows tells so that nobody is there
        FD_ZERO(&ready);
        FD_SET(socket_, &ready);
        failed = ready;
        const s64 left = std::max<s64>(deadline_ - clock_ms(), 0);
        // Seconds and microseconds: 1500 ms left become 1 and 500000.
        timeval time{long(left / 1000), long(left % 1000) * 1000};
        return select(int(socket_) + 1, to_receive ? &ready : nullptr, to_receive ? nullptr : &ready, &failed, &time) >
               0;
    }
    void close() {
        // The handle is given up before closing, so a second close(), as from the destructor, does
        // nothing.
        if (is_open()) sockets_close(std::exchange(socket_, SocketHandle(-1)));
    }

    SocketHandle socket_;
    const s64 deadline_ = clock_ms() + kLongest;
};

}  // namespace

HttpAnswer http_ask(const HttpUrl& url, std::string_view request) {
    const std::optional<UdpAddress> address = udp_resolve(url.host, url.port);
    if (!address) return {};
    Connection connection(*address);
    if (!connection.is_open() || !connection.send(request)) return {};
    return http_read_answer(connection.receive());
}
