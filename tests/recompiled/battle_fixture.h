// The engine and the battle's code as a match finds them: their data in place, an empty heap, pools to fill, and a flat
// world without anybody in it.
#pragma once
#include "battle/ground/ground.h"
#include "battle/objects/pools.h"
#include "main/start_up_data.h"
#include "sys/heap.h"
#include "tests/recompiled/game_fixture.h"

struct BattleFixture : GameFixture {
    static constexpr u32 kHeapStart = 0x80200000, kHeapSize = 0x800000;

    BattleFixture() {
        disc_data_lay(kEng);
        disc_data_lay(kGame);
        program_heap->start = kHeapStart;
        program_heap->size = kHeapSize;
        sys_heap_init();
        eng_pool_arena_create(12000);
        *ground_vertices = make<GroundVertex>(kCornersAcross * kCornersAcross);
        *ground_cells = make<GroundCell>(kCellsAcross * kCellsAcross);
        *ground_kind_map = make<Ram<u8>>(4 * kCellsAcross * kCellsAcross);
        map_bounds->min_x = map_bounds->min_z = s16(-kMapEdge);
        map_bounds->max_x = map_bounds->max_z = s16(kMapEdge);
        map_bounds->columns = map_bounds->rows = s16(kCellsAcross);
    }

    // Memory of the test's own, zeros to begin with.
    template <class T>
    static Ptr<T> make(u32 count = 1) {
        const Ptr<T> made{sys_heap_alloc(u32(sizeof(T)) * count, kHeapBottom, {})};
        std::memset(memory.at(made.address), 0, sizeof(T) * count);
        return made;
    }
};
