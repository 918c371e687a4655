#include "online/session_switches.h"

#include "console/ram.h"
#include "host/environment.h"
#include "host/files.h"
#include "host/log.h"
#include "host/text.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>

static constexpr s64 kNever = ~u32(0);

SessionSwitches::SessionSwitches()
    : end_(u32(environment_number("VG_NET_END", kNever))),
      desync_(u32(environment_number("VG_NET_DESYNC", kNever))),
      slow_(platform_is_hidden_run() ? environment_number("VG_NET_SLOW") : 0),
      picture_(platform_is_hidden_run() ? environment_number("VG_SHOT_WAIT", kNever) : kNever) {
    const std::string dumps = environment("VG_NET_DUMP").value_or(""), pokes = environment("VG_NET_POKE").value_or(""),
                      late = environment("VG_NET_DEAF_LATE").value_or("");
    for (const std::string_view frame : split(dumps, ","))
        if (!frame.empty()) dumps_.push_back(u32(text_number(frame)));
    for (const std::string_view entry : split(pokes, ";")) {
        Poke poke;
        if (std::sscanf(std::string(entry).c_str(), "%x=%u@%u", &poke.address, &poke.value, &poke.frame) == 3)
            pokes_.push_back(poke);
    }
    for (const std::string_view entry : split(late, ",")) {
        const std::size_t colon = entry.find(':');
        const u32 player = u32(text_number(entry)) - 1;
        if (colon == entry.npos) deaf_late.fill(text_number(entry));
        else if (player < deaf_late.size()) deaf_late[player] = text_number(entry.substr(colon + 1));
    }
}

void SessionSwitches::change_memory(int me, u32 frame) const {
    constexpr u32 kMainRam = 2 << 20, kUnusedByte = 0x180;
    if (std::ranges::count(dumps_, frame)) {
        const std::string path = environment("VG_SHOT_DIR").value_or(".") + "/ram_" + std::to_string(frame) + ".bin";
        files_write(path, {memory.ram, kMainRam});
        log_printf("netplay: test: RAM at frame %u\n", frame);
    }
    for (const Poke& poke : pokes_) {
        if (poke.frame != frame) continue;
        memory.ram[poke.address % kMainRam] = u8(poke.value);
        log_printf("netplay: test: poke %x=%u\n", poke.address, poke.value);
    }
    if (frame == desync_ && me == 1) memory.ram[kUnusedByte] ^= 0x5A;
}

void SessionSwitches::slow_down() const {
    if (slow_ > 0) std::this_thread::sleep_for(std::chrono::milliseconds(slow_));
}

bool SessionSwitches::takes_picture(s64 waited) {
    if (waited < picture_) return false;
    picture_ = kNever;
    return true;
}
