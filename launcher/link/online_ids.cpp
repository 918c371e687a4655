#include "launcher/link/online_ids.h"

#include "host/clock.h"
#include "host/files.h"
#include "host/settings.h"
#include "host/threads.h"
#include "launcher/launcher.h"
#include "launcher/link/gamelink.h"
#include "launcher/system.h"

#include <cinttypes>

constexpr s64 kAskAgainAfter = 30'000;  // the machine was busy, or the disc is still being copied

static struct {
    std::string key;  // the program and the disc that were asked about
    OnlineIdsState state = OnlineIdsState::none;
    GameIds ids;
    s64 answered = 0;
} known;

static std::optional<GameIds> ask_game(const std::string& program) {
    const std::string answer = launcher.game_folder + "online_ids.tmp";
    const int code = launcher_run_and_wait(
        {.program = program, .folder = launcher.game_folder, .arguments = {"--online-ids", answer}});
    std::vector<u8> text;
    const FileRead read = files_read(answer, text);
    files_remove(answer);
    if (code != 0 || read != FileRead::ok) return {};
    text.push_back(0);
    GameIds ids;
    const int numbers =
        std::sscanf(reinterpret_cast<const char*>(text.data()), "%" SCNx64 " %" SCNx64, &ids.build, &ids.disc);
    return numbers == 2 ? std::optional(ids) : std::nullopt;
}

static void take_answer(const std::string& key, std::optional<GameIds> ids) {
    if (key != known.key) return;  // the player has chosen another disc since
    known.state = ids ? OnlineIdsState::known : OnlineIdsState::failed;
    known.ids = ids.value_or(GameIds{});
    known.answered = clock_ms();
    launcher_redraw();
}

std::optional<GameIds> gamelink_online_ids() {
    const std::string program = launcher.game_folder + gamelink_game_exe_name();
    const FileStat stat = launcher_stat_file(program);
    const std::string key = program + "|" + settings.disc + "|" + std::to_string(stat.modified);
    const bool again = known.state == OnlineIdsState::failed && clock_ms() - known.answered >= kAskAgainAfter;
    if (key == known.key && !again)
        return known.state == OnlineIdsState::known ? std::optional(known.ids) : std::nullopt;
    if (known.state == OnlineIdsState::asking || !stat.exists) return {};

    known = {.key = key, .state = OnlineIdsState::asking, .ids = {}, .answered = 0};
    const auto ask = [key, program] { launcher_post([key, ids = ask_game(program)] { take_answer(key, ids); }); };
    if (!thread_start(ask)) take_answer(key, {});
    return {};
}

OnlineIdsState gamelink_online_ids_state() { return known.state; }
