// A frame of hilly ground in four views.
#include "battle/ground/drawing.h"
#include "battle/views/cameras.h"
#include "battle/views/drawing.h"
#include "battle/views/screen_views.h"
#include "main/start_up_data.h"
#include "sys/frames.h"
#include "sys/heap.h"
#include "sys/match_settings.h"
#include "sys/ordering_table.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

template <class T>
Ptr<T> make(u32 count) {
    // The count is in elements, not bytes. The heap must have been set up by sys_heap_init before.
    return {sys_heap_alloc(u32(sizeof(T)) * count, kHeapBottom, {})};
}

void lay_ground() {
    // 4,096 steps make a full circle and 4,096 stands for 1.0: entry 1024 has sine 4096 and cosine
    // 0.
    for (u32 i = 0; i < 4096; ++i) {
        const double angle = i * M_PI / 2048;
        sine_table[i].sine = s16(std::lround(4096 * std::sin(angle)));
        sine_table[i].cosine = s16(std::lround(4096 * std::cos(angle)));
    }
    // The heap's bounds have to stand before sys_heap_init, and every make below takes its memory
    // from it.
    program_heap->start = 0x80200000;
    program_heap->size = 0x800000;
    sys_heap_init();
    sys_frame_alloc_prims(4 * 145600);
    *current_frame_record = frame_record(0);
    current_frame().list = make<Ram<u32>>(2);
    screen->width = 640;
    screen->height = 240;
    *ground_vertices = make<GroundVertex>(kCornersAcross * kCornersAcross);
    *ground_cells = make<GroundCell>(kCellsAcross * kCellsAcross);
    *sector_bottoms = make<Ram<s16>>(64);
    *sector_tops = make<Ram<s16>>(64);
    // Heights run from -799 to 0, and up is negative. Corner 1 gets 7919 % 800 = 719, so -719. The
    // unsigned negation wraps, and the cast to s16 brings the sign back.
    for (u32 i = 0; i < kCornersAcross * kCornersAcross; ++i) (*ground_vertices)[i].height = s16(-(i * 7919 % 800));
    for (u32 i = 0; i < kCellsAcross * kCellsAcross; ++i) (*ground_cells)[i].flags = u16(i % 7 == 0 ? kCellIsBent : 0);
    // No corner is higher than -799, so -800 bounds every sector.
    for (u32 i = 0; i < 64; ++i) (*sector_tops)[i] = -800;
    map_bounds->min_x = map_bounds->min_z = s16(-kMapEdge);
    map_bounds->max_x = map_bounds->max_z = s16(kMapEdge);
}

void terrain_in_four_views(benchmark::State& state) {
    lay_ground();
    eng_cameras_init();
    eng_screen_views_init();
    match_settings->last_view = 3;
    for (u32 i = 0; i < 4; ++i) {
        const Ptr<Camera> camera = eng_camera_new();
        // The cameras stand at x = -6000, -3000, 0 and 3000, well above the highest hills. Here
        // too the casts undo the unsigned wrap.
        camera->position.set(s16(i * 3000 - 6000), -4980, s16(i * 2000 - 9000));
        // 512 is an eighth of a circle, so each camera is turned 45 degrees further than the last.
        camera->angles.set(-512, s16(i * 512), 0);
        eng_screen_view_place(eng_screen_view_new(), true, u8(i));
    }
    u32 packets = 0;
    for (auto _ : state) {
        // Without this the packets of all iterations would pile up in the one buffer that
        // lay_ground allocated.
        sys_frame_reset_prims();
        for (u32 i = 0; i < 4; ++i) {
            sys_ot_clear();
            eng_camera_find_matrices(cpu_state, first_camera() + i);
            eng_screen_view_project(first_screen_view() + i);
            // It is told no view, so it has to follow the matrices and the projection of the view
            // it is meant for.
            eng_view_find_sectors(false);
            eng_ground_draw(cpu_state, first_screen_view() + i, first_camera() + i);
        }
        // Counts all four views; the last frame's number is reported.
        packets = current_frame().packets;
    }
    state.counters["packets"] = packets;
}
BENCHMARK(terrain_in_four_views);

}  // namespace
