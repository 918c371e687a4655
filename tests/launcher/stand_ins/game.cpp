// Stands in for the game where the launcher is tried out. It knows the options and the link, and has no battles: one is
// over when its folder holds a file stand_in.end. What it was started with and what it hears is in stand_in.log there.
// VG_STAND_IN makes it fail: "exit 3" at once, "crash", or "hang".
#include "host/files.h"
#include "host/text.h"
#include "levels/png.h"
#include "online/link_lines.h"
#include "online/udp.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

static void note(const std::string& line) {
    if (std::FILE* log = std::fopen("stand_in.log", "ab")) {
        std::fprintf(log, "%s\n", line.c_str());
        std::fclose(log);
    }
}

static GameBattleData battles() {
    GameBattleData data;
    data.maps.resize(50);
    for (const std::size_t map : {0, 6, 8, 11, 17, 21, 25, 31, 48})
        data.maps[map] = {{1, 2}, {1, 3}, {1, 4}, {2, 2}, {3, 4}, {4, 2}};
    data.maps[42] = {{1, 4}};
    data.limits = {"No limit", "3 minutes", "5 minutes", "10 minutes", "15 minutes"};
    for (int i = 1; i <= kToyNames; i++) data.toys.push_back("Toy set " + std::to_string(i));
    data.maps[49] = {{2, 3}};
    data.packs = {{48, "Old Mill", "mill"}, {49, "Two Flags", "flags"}, {50, "Bare Rock", "rock"}};
    return data;
}

// One picture more each time.
static int draw_map_pictures(const std::string& folder) {
    const std::vector<u8> picture = package_png_encode({2, 1, {0xFF0000FF, 0xFF00FF00}});
    int number = 0;
    while (files_exists(folder + "map_" + std::to_string(number) + ".png")) number++;
    return files_write(folder + "map_" + std::to_string(number) + ".png", picture) ? 0 : 1;
}

class Game {
public:
    Game(const std::vector<std::string>& options, u16 port) : launcher_{kLoopback, port} {
        const auto has = [&](const char* option) {
            return std::find(options.begin(), options.end(), option) != options.end();
        };
        socket_.open({kLoopback, 0});
        if (const auto key = std::find(options.begin(), options.end(), "--control-key"); key != options.end())
            status_.key = key[1];
        status_.stage = RoomStage::waiting;
        status_.start = true;
        status_.solo = has("--solo");
        status_.quick = has("--quick");
        status_.host = !has("--code");
        status_.me = status_.host ? 0 : 1;
        if (status_.solo) return;
        status_.code = "KQ7RM";
        status_.count = status_.players = 2;
        status_.slot = {SlotState::in, SlotState::ready};
        status_.ping[status_.host ? 1 : 0] = 23;
        status_.names = {"Ann", "Ben"};
    }

    int run() {
        constexpr auto kLauncherIsGone = std::chrono::minutes(5);
        const auto started = std::chrono::steady_clock::now();
        const GameBattleData data = battles();
        while (!over_ && std::chrono::steady_clock::now() - started < kLauncherIsGone) {
            if (!status_.playing)
                for (const std::string& line : {link_maps_line(data), link_text_line(data), link_packs_line(data)})
                    socket_.send(launcher_, line);
            socket_.send(launcher_, link_room_line(status_));
            if (status_.playing && std::remove("stand_in.end") == 0) end_battle();
            u8 buffer[256];
            UdpAddress from;
            for (socket_.wait(100); const auto size = socket_.receive(buffer, from);)
                hear({reinterpret_cast<const char*>(buffer), *size});
        }
        return 0;
    }

private:
    void end_battle() {
        status_.playing = false;
        status_.between = true;
        over_ = status_.solo;
    }
    void hear(const std::string& command) {
        note(command);
        const auto number = [&](std::size_t word) { return text_number(split(command, " ").at(word)); };
        if (command.starts_with("battle ") && command != "battle off")
            status_.pick = {true, number(1), number(2), number(3), number(4)};
        if (command.starts_with("chat "))
            socket_.send(launcher_, link_chat_line({status_.me, false, command.substr(5)}));
        if (command.starts_with("emote ")) socket_.send(launcher_, link_chat_line({status_.me, true, "Emote"}));
        if (command == "start" || command == "next") {
            status_.stage = RoomStage::none;
            status_.playing = true;
            status_.between = false;
        }
        if (command == "leave") {
            socket_.send(launcher_, std::string(kByeWord) + "you left the room");
            over_ = true;
        }
    }

    UdpSocket socket_;
    UdpAddress launcher_;
    LauncherRoomStatus status_;
    bool over_ = false;
};

int main(int count, char** arguments) {
    const std::vector<std::string> options(arguments + 1, arguments + count);
    std::string all = "started";
    for (const std::string& option : options) all += " " + option;
    note(all);

    const std::string fault = std::getenv("VG_STAND_IN") ? std::getenv("VG_STAND_IN") : "";
    if (fault.starts_with("exit ")) return text_number(fault.substr(5));
    if (fault == "crash") std::abort();
    if (fault == "hang") std::this_thread::sleep_for(std::chrono::minutes(5));

    for (std::size_t i = 0; i + 1 < options.size(); i++) {
        if (options[i] == "--control") return Game(options, u16(text_number(options[i + 1]))).run();
        if (options[i] == "--map-pictures") return draw_map_pictures(options[i + 1]);
        if (options[i] == "--online-ids") {
            std::FILE* file = std::fopen(options[i + 1].c_str(), "w");
            if (!file) return 1;
            std::fprintf(file, "%016x %016x\n", 0xB01D, 0xD15C);
            std::fclose(file);
        }
    }
    return 0;
}
