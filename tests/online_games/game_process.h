// The game's program as a player has it: a process with files of its own, in a run that nobody watches.
#pragma once
#include "host/files.h"

#include <cstdlib>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

struct GamePlayer {
    std::string name, settings;                   // lines of vorngommels.ini
    std::vector<std::string> arguments;           // behind the disc
    std::map<std::string, std::string> switches;  // SWITCHES.md
    std::map<std::string, std::string> files;     // that it has already
};

class GameProcess {
public:
    explicit GameProcess(const GamePlayer& player) : folder_(new_folder(player.name)) {
        write("settings.ini", "ini_version = 4\nlog_level = 2\nnickname = " + player.name + "\n" + player.settings);
        for (const auto& [name, text] : player.files) write(name, text);
        const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
        std::vector<std::string> command{build / "VornGommels", build / "game_disc/game.cue"};
        command.insert(command.end(), player.arguments.begin(), player.arguments.end());
        std::map<std::string, std::string> switches{{"VG_HIDDEN", "1"},
                                                    {"VG_TURBO", "1"},
                                                    {"VG_INI", file("settings.ini")},
                                                    {"VG_LOG", file("log")},
                                                    {"VG_CARD_DIR", file("cards")},
                                                    {"VG_MAPS", file("maps")},
                                                    {"VG_SHOT_DIR", folder_}};
        for (const auto& [name, value] : player.switches) switches[name] = value;
        start(command, switches);
    }
    ~GameProcess() {
        end(SIGKILL);
        std::filesystem::remove_all(folder_);
    }
    GameProcess(const GameProcess&) = delete;

    int wait() {  // for its end; its exit code, -1 when a signal ended it
        int status = 0;
        if (process_) waitpid(std::exchange(process_, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    void send(int signal) const {
        if (process_) kill(process_, signal);
    }
    void end(int signal) {
        send(signal);
        wait();
    }

    std::string file(const std::string& name) const { return folder_ + name; }
    std::string text(const std::string& name) const {
        std::vector<u8> bytes;
        files_read(file(name), bytes);
        return {bytes.begin(), bytes.end()};
    }
    bool has_logged(const std::string& words) const { return text("log").find(words) != std::string::npos; }

    // What the session's log tells of the console's memory, by the frame.
    std::map<u32, std::string> memory() const {
        std::map<u32, std::string> hashes;
        std::istringstream log(text("log"));
        for (std::string line; std::getline(log, line);) {
            u32 frame;
            char hash[17];
            if (std::sscanf(line.c_str(), "netplay: frame %u ram %16s", &frame, hash) == 2) hashes[frame] = hash;
        }
        return hashes;
    }

private:
    static std::string new_folder(const std::string& name) {
        const std::string folder =
            std::filesystem::temp_directory_path() / ("online-" + std::to_string(getpid()) + "-" + name + "/");
        std::filesystem::remove_all(folder);
        files_create_directories(folder);
        return folder;
    }
    void write(const std::string& name, const std::string& text) const {
        files_create_directories(file(name.substr(0, name.rfind('/') + 1)));
        files_write(file(name), {reinterpret_cast<const u8*>(text.data()), text.size()});
    }
    void start(const std::vector<std::string>& command, const std::map<std::string, std::string>& switches) {
        std::vector<char*> arguments;
        for (const std::string& argument : command) arguments.push_back(const_cast<char*>(argument.c_str()));
        arguments.push_back(nullptr);
        process_ = fork();
        if (process_) return;
        for (const auto& [name, value] : switches) setenv(name.c_str(), value.c_str(), 1);
        if (!std::freopen("/dev/null", "w", stdout)) _exit(127);
        execv(arguments[0], arguments.data());
        _exit(127);
    }

    std::string folder_;
    pid_t process_ = 0;
};
