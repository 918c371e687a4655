#include "graphics/in_between/interp_dump.h"

#include "console/interrupts.h"
#include "host/environment.h"
#include "host/log.h"

#include <cstdio>
#include <optional>

namespace {

struct Request {
    int vblank, x1, y1, x2, y2;

    bool covers(Offset centre) const {
        return centre.x >= f32(x1) && centre.x <= f32(x2) && centre.y >= f32(y1) && centre.y <= f32(y2);
    }
};

std::optional<Request> read_request() {
    Request r;
    const std::string text = environment("VG_INTERP_DUMP").value_or("");
    if (std::sscanf(text.c_str(), "%d,%d,%d,%d,%d", &r.vblank, &r.x1, &r.y1, &r.x2, &r.y2) != 5) return std::nullopt;
    return r;
}

constexpr const char* kPhaseNames[] = {"none", "anchor", "order", "near", "inherit", "rigid", "retex"};

struct Line {
    char text[512];
    std::size_t length = 0;

    template <class... Values>
    void add(const char* format, Values... values) {
        length += std::size_t(std::snprintf(text + length, sizeof text - length, format, values...));
        length = std::min(length, sizeof text - 1);
    }
    void add_corners(const InterpPrimitive& record, const GpuDisplayMode& display) {
        for (const PrimitiveVertex& corner : record.corners())
            add(" (%d,%d)", corner.x - display.x, corner.y - display.y);
    }
};

}  // namespace

void interp_dump(const InterpFrame& previous, const InterpFrame& newest, InterpList old, InterpList now) {
    static std::optional<Request> request = read_request();
    if (!request || s64(vblank_count) < request->vblank) return;
    const Request asked = *request;
    request.reset();

    log_printf("interp dump: vblank %llu, origin %d,%d (prev %d,%d)\n", (unsigned long long)vblank_count,
               newest.display.x, newest.display.y, previous.display.x, previous.display.y);
    for (std::size_t i = 0; i < now.size(); ++i) {
        const InterpPrimitive& record = *now[i];
        if (!asked.covers(record.centre)) continue;
        const Primitive& drawn = record.drawn;
        Line line;
        line.add("  #%zu %s k%d n%d f%X tp%04X cl%04X ", i, kPhaseNames[int(record.phase)], drawn.kind, drawn.count,
                 drawn.mode, drawn.state.texpage, drawn.state.clut);
        for (const PrimitiveVertex& corner : record.corners())
            line.add(" (%d,%d uv%d,%d)", corner.x - newest.display.x, corner.y - newest.display.y, corner.u, corner.v);
        if (record.partner && record.phase != MatchPhase::rigid) {
            line.add(" <- #%zu", std::size_t(std::ranges::find(old, record.partner) - old.begin()));
            line.add_corners(*record.partner, previous.display);
        } else if (record.phase != MatchPhase::none) {
            line.add(" moves");
            for (const Offset motion : record.motions()) line.add(" %.1f,%.1f", -motion.x, -motion.y);
        }
        log_printf("%s\n", line.text);
    }

    log_printf("interp dump: the previous frame\n");
    for (std::size_t i = 0; i < old.size(); ++i) {
        if (!asked.covers(old[i]->centre)) continue;
        Line line;
        line.add("  #%zu %s k%d n%d f%X", i, old[i]->taken ? "taken" : "free", old[i]->drawn.kind, old[i]->drawn.count,
                 old[i]->drawn.mode);
        line.add_corners(*old[i], previous.display);
        log_printf("%s\n", line.text);
    }
}
