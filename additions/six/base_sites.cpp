#include "additions/six/base_sites.h"

#include "additions/six/six_level.h"
#include "additions/six/six_players.h"
#include "additions/six/teams.h"
#include "battle/blocks/bases.h"
#include "battle/ground/ground.h"
#include "battle/ground/queries.h"
#include "battle/level/map.h"
#include "game_hooks.h"
#include "host/environment.h"
#include "host/log.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

// --- The rules -----------------------------------------------------------------------------------------------

namespace {

constexpr s32 kBaseWidth = 512;

// By their direction from the middle of all.
std::vector<Place> in_a_ring(std::span<const Place> places) {
    Place middle;
    for (const Place& place : places) middle.x += place.x, middle.z += place.z;
    middle.x /= s32(places.size());
    middle.z /= s32(places.size());
    const auto direction = [&](Place place) {
        const s32 x = place.x - middle.x, z = place.z - middle.z, sum = std::abs(x) + std::abs(z);
        const s32 part = sum ? x * 1024 / sum : 0;
        return z < 0 ? part + 3072 : 1024 - part;
    };
    std::vector<Place> ring(places.begin(), places.end());
    std::ranges::stable_sort(ring, {}, direction);
    return ring;
}

// With their middle in that of a cell.
Place halfway(Place a, Place b) {
    const auto between = [](s32 from, s32 to) { return (((from + to) / 2 + 512) & ~511) - 256; };
    return {between(a.x, b.x), between(a.z, b.z)};
}

}  // namespace

std::vector<Place> base_places(std::span<const Place> own, const AddedBases& added, u32 teams) {
    std::vector<Place> places(own.begin(), own.end());
    if (own.empty()) return places;
    const std::vector<Place> ring = in_a_ring(own);
    for (u32 i = 0; places.size() < teams; ++i) {
        const std::size_t gap = own.size() >= 4 ? 2 * i : i, count = ring.size();
        if (i < added.bases.size()) places.push_back(added.bases[i].base);
        else places.push_back(halfway(ring[gap % count], ring[(gap + 1) % count]));
    }
    return places;
}

Place nearest_site(Place wanted, const std::function<bool(Place)>& is_free) {
    constexpr s32 kMargin = 3;  // cells from the edge of the map
    Place nearest = wanted;
    s64 least = INT64_MAX;
    for (s32 row = kMargin; row <= s32(kCellsAcross) - kMargin; ++row)
        for (s32 column = kMargin; column <= s32(kCellsAcross) - kMargin; ++column) {
            const Place place{column * kCellWidth - kMapEdge - kBaseWidth / 2,
                              row * kCellWidth - kMapEdge - kBaseWidth / 2};
            const s64 x = place.x - wanted.x, z = place.z - wanted.z, distance = x * x + z * z;
            if (distance >= least || !is_free(place)) continue;
            nearest = place;
            least = distance;
        }
    return nearest;
}

// --- The ground --------------------------------------------------------------------------------------------------

void level_ground(u32 column, u32 row, u32 radius, s16 height) {
    if (column <= radius || row <= radius || column + radius >= kCellsAcross || row + radius >= kCellsAcross) return;
    for (u32 z = row - radius; z <= row + radius; ++z)
        for (u32 x = column - radius; x <= column + radius; ++x) ground_vertex(x, z)->height = height;
    for (u32 z = row - radius - 1; z <= row + radius; ++z)
        for (u32 x = column - radius - 1; x <= column + radius; ++x) {
            const auto [a, b, c, d] = cell_heights(x, z);
            GroundCell& cell = *ground_cell(x, z);
            cell.flags = u16((cell.flags & ~(kCellIsBent | kCellSplitsBc)) | (a + d == b + c ? 0 : kCellIsBent));
        }
    six_level.has_new_ground = true;
}

void level_ground_of_base(Place base) {
    const auto corner = [](s32 at) { return u32((at + kBaseWidth / 2 + kMapEdge + kCellWidth / 2) / kCellWidth); };
    const u32 column = corner(base.x), row = corner(base.z);
    if (column <= kCellsAcross && row <= kCellsAcross) level_ground(column, row, 1, ground_vertex(column, row)->height);
}

namespace {

// Whether none of these kinds of ground is around the middle of the base, so many half-cells each way.
bool is_without(u8 kinds, Place base, s32 reach) {
    constexpr s32 kHalfCell = 256, kAcross = 128;
    for (s32 z = -reach; z < reach; ++z)
        for (s32 x = -reach; x < reach; ++x) {
            const s32 column = (base.x + kBaseWidth / 2 + kMapEdge) / kHalfCell + x,
                      row = (base.z + kBaseWidth / 2 + kMapEdge) / kHalfCell + z;
            if (column < 0 || row < 0 || column >= kAcross || row >= kAcross) return false;
            if ((*ground_kind_map)[u32(kAcross * row + column)] & kinds) return false;
        }
    return true;
}

bool is_apart(Place base, Place other, s32 distance) {
    return std::abs(base.x + kBaseWidth / 2 - other.x) >= distance ||
           std::abs(base.z + kBaseWidth / 2 - other.z) >= distance;
}

bool is_free(Place base, std::span<const Place> others) {
    constexpr s32 kReach = 3, kFromThings = 1024, kFromBases = 2048;
    if (!is_without(kGroundKindBits, base, kReach)) return false;
    for (const Place& other : others)
        if (!is_apart(base, {other.x + kBaseWidth / 2, other.z + kBaseWidth / 2}, kFromBases)) return false;
    for (const Ptr<Scenery> object : level_scenery())
        if (!is_apart(base, {object->position.x, object->position.z}, kFromThings)) return false;
    for (u32 i = 0; i < *map_object_spawn_count; ++i) {
        const MapObjectSpawn& object = (*map_object_spawns)[i];
        if (!is_apart(base, {object.x, object.z}, kFromThings)) return false;
    }
    return true;
}

}  // namespace

void six_choose_bases() {
    SixLevel& level = six_level;
    level.bases = base_places(level.own_bases, level.added, six_teams());
    const std::size_t own = level.own_bases.size();
    for (std::size_t i = own; i < level.bases.size(); ++i) {
        constexpr s32 kItself = 1;
        Place& place = level.bases[i];
        const bool is_known = i - own < level.added.bases.size();
        if (!is_known || !is_without(kNoGoGround, place, kItself))
            place = nearest_site(place, [&](Place at) { return is_free(at, std::span(level.bases).first(i)); });
        level_ground_of_base(place);
    }
}

// --- The match's bases -----------------------------------------------------------------------------------------

namespace {

// The sparkling tiles of the first base, around the added one.
void copy_tiles(u32 number, Place from, Place to) {
    constexpr u32 kMostFrames = 8, kMostAdded = 6;
    const Ptr<TileAnimation> animations = *tile_animations;
    if (!animations || !*tile_frames || number >= kMostAdded) return;
    const auto animation_of = [&](u32 cell) {
        Ptr<TileAnimation> found{};
        for (u32 i = 0; i < *tile_animation_count; ++i)
            if (animations[i].cell == cell) found = animations + i;
        return found;
    };
    const auto cell_at = [](Place place, u32 i) {
        const u32 column = u32(place.x + kMapEdge) / kCellWidth + i % 2,
                  row = u32(place.z + kMapEdge) / kCellWidth + i / 2;
        return column < kCellsAcross && row < kCellsAcross ? row * kCellsAcross + column : kCellsAcross * kCellsAcross;
    };
    for (u32 i = 0; i < 4; ++i) {
        const u32 source = cell_at(from, i), target = cell_at(to, i);
        const Ptr<TileAnimation> animation = animation_of(source);
        if (!animation || animation_of(target) || target >= kCellsAcross * kCellsAcross) continue;
        const u32 frames = animation->frames;
        if (frames < 1 || frames > kMostFrames) continue;

        const GroundCell& tile = (*ground_cells)[source];
        GroundCell& cell = (*ground_cells)[target];
        for (const auto field : {&GroundCell::uv_a, &GroundCell::uv_b, &GroundCell::uv_c, &GroundCell::uv_d,
                                 &GroundCell::clut, &GroundCell::page})
            cell.*field = tile.*field;
        cell.flags |= kCellIsAnimated;

        const u32 first = tile_frames->get().address;
        const Ptr<TileFrame> copies{(added_base_frames + kMostFrames * (4 * number + i)).address + (first & 15)};
        for (u32 frame = 0; frame < frames; ++frame) copies[frame] = (*tile_frames)[animation->first_frame + frame];
        TileAnimation& added = animations[*tile_animation_count];
        added = *animation;
        added.cell = u16(target);
        added.first_frame = (copies.address - first) / u32(sizeof(TileFrame));
        *tile_animation_count += 1;
    }
}

// VG_SIX_SWAP: this own base and the next one trade their places with the first added ones.
void swap_for_test() {
    const s64 first = environment_number("VG_SIX_SWAP", -1);
    SixLevel& level = six_level;
    const std::size_t own = level.own_bases.size();
    for (std::size_t i = 0; first >= 0 && i < 2; ++i) {
        const std::size_t base = std::size_t(first) + i, added = own + i;
        if (base >= own || added >= level.bases.size()) return;
        std::swap(level.bases[base], level.bases[added]);
        level.house[base] = std::exchange(level.house[added], -1);
    }
}

}  // namespace

Ptr<BaseSiteList> six_place_bases(Ptr<BaseSiteList> sites) {
    if (!six_level.adds_bases) return sites;
    six_choose_sides();  // houses get these colours
    SixLevel& level = six_level;
    swap_for_test();
    const u32 own = u32(level.own_bases.size());
    const Ptr<BaseSite> places = FIELD(added_base_sites, sites);
    added_base_sites->count = u32(level.bases.size());
    for (u32 i = 0; i < level.bases.size(); ++i) {
        const Place& place = level.bases[i];
        places[i].x = s16(place.x);
        places[i].z = s16(place.z);
        places[i].unread = i < own ? FIELD(sites, sites)[i].unread.get() : 512 << 16 | 512;
        log_printf("six: base %u at %d,%d%s\n", i, place.x, place.z, i < own ? "" : " (added)");
        if (i >= own) copy_tiles(i - own, level.bases[0], place);
        for (u32 part = 0; level.house[i] >= 0 && part < 2; ++part)  // so that nobody else takes them
            (*scenery)[level.first_house + 2 * u32(level.house[i]) + part].base = bases + i;
    }
    return added_base_sites;
}
