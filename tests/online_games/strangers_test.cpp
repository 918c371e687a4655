// What anybody can send to a machine that plays online.
#include "online/packets.h"
#include "tests/online_games/players.h"

#include <atomic>

namespace {

// Packets of all kinds with anything in them, from many addresses, as many as a game reads: where there are more, the
// system drops what players send as well.
class Strangers {
public:
    Strangers() {
        for (u32 i = 1; i <= sockets_.size(); ++i) sockets_[i - 1].open({0x7F030000 + i, 0});
    }
    ~Strangers() {
        over_ = true;
        thread_.join();
    }
    void add(u16 port) {
        const std::lock_guard lock(mutex_);
        victims_.push_back({kLoopback, port});
    }
    std::size_t sent() const { return sent_; }  // bytes
    std::size_t heard() const { return heard_; }

private:
    void run() {
        std::mt19937 random(1);
        while (!over_) {
            std::vector<u8> packet = {'V', 'G', 'N', 'P', u8(1 + random() % 16)};
            for (u32 size = random() % 1100; size; --size) packet.push_back(u8(random()));
            std::unique_lock lock(mutex_);
            for (const UdpAddress victim : victims_)
                for (UdpSocket& socket : sockets_) {
                    u8 answer[kLargestPeerPacket];
                    UdpAddress from;
                    socket.send(victim, packet);
                    sent_ += packet.size();
                    while (const auto size = socket.receive(answer, from)) heard_ += *size;
                }
            lock.unlock();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }

    std::array<UdpSocket, 50> sockets_;
    std::mutex mutex_;
    std::vector<UdpAddress> victims_;
    std::atomic<std::size_t> sent_ = 0, heard_ = 0;
    std::atomic<bool> over_ = false;
    std::thread thread_{[this] { run(); }};
};

std::size_t lines_of_online_play(const GameProcess& game) {
    std::istringstream log(game.text("log"));
    std::size_t lines = 0;
    for (std::string line; std::getline(log, line);)
        lines += line.starts_with("netplay: ") && line.find(" ram ") == line.npos;
    return lines;
}

}  // namespace

TEST(OnlineGames, StrangersDoNotDisturbThem) {
    constexpr int kFrames = 900;
    const u16 port = free_port();
    Strangers strangers;
    strangers.add(port);
    GameProcess host(player(0, "Ada", kFrames, {"--host", std::to_string(port)}));
    GameProcess guest(player(1, "Bo", kFrames, {"--join", "127.0.0.1:" + std::to_string(port)}));
    ASSERT_TRUE(has_logged(host, "netplay: player 2 joined from 127.0.0.1:"));
    const std::string log = host.text("log"), joined = "joined from 127.0.0.1:";
    strangers.add(u16(std::atoi(&log[log.find(joined) + joined.size()])));

    EXPECT_EQ(host.wait(), 0);
    EXPECT_EQ(guest.wait(), 0);
    expect_equal_memory(host, guest, kFrames);
    EXPECT_LT(strangers.heard(), strangers.sent() / 100);
    for (const GameProcess* game : {&host, &guest}) EXPECT_LT(lines_of_online_play(*game), 200u);
}
