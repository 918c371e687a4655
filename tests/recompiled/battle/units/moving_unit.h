// A unit with round numbers for its speeds.
#pragma once
#include "battle/units/construction.h"
#include "battle/units/motion.h"
#include "battle/units/unit_type.h"
#include "tests/recompiled/unit_fixture.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <span>
#include <utility>
#include <vector>

// A record as the console sees it, for slow second versions of a rule
struct RawRecord {
    u32 address;

    Ram<s16>& half(u32 offset) const { return *Ptr<Ram<s16>>{address + offset}; }
    Ram<u16>& number(u32 offset) const { return *Ptr<Ram<u16>>{address + offset}; }
    Ram<u32>& word(u32 offset) const { return *Ptr<Ram<u32>>{address + offset}; }
    RawRecord at(u32 offset) const { return {word(offset)}; }

    using Bytes = std::array<u8, sizeof(Unit)>;
    Bytes bytes() const {
        Bytes copy;
        std::memcpy(copy.data(), memory.at(address), copy.size());
        return copy;
    }
    void restore(const Bytes& copy) const { std::memcpy(memory.at(address), copy.data(), copy.size()); }
};

// Runs two versions on the same memory. Gives the first address at which they differ, 1 where they say or hurt
// differently, or 0. Memory is afterwards as it was.
template <class Fast, class Slow>
u32 difference_in_memory(Fast fast, Slow slow) {
    constexpr u32 kSize = 0x300000, kLinks = 0xF40000, kLinksSize = 0x10000;  // with the heap's first megabyte
    using Copy = std::vector<u8>;
    const auto copy = [](Copy& to) {
        to.resize(kSize + kLinksSize);
        std::memcpy(to.data(), memory.ram, kSize);
        std::memcpy(to.data() + kSize, memory.ram + kLinks, kLinksSize);
    };
    static Copy before, expected, found;
    const auto restore = [] {
        std::memcpy(memory.ram, before.data(), kSize);
        std::memcpy(memory.ram + kLinks, before.data() + kSize, kLinksSize);
    };
    const auto run = [](auto version) {
        UnitFixture::said.clear();
        UnitFixture::hurt.clear();
        version();
        return std::pair(UnitFixture::said, UnitFixture::hurt);
    };
    copy(before);
    const auto events = run(fast);
    copy(expected);
    restore();
    const bool says_the_same = run(slow) == events;
    copy(found);
    restore();
    if (found == expected) return says_the_same ? 0 : 1;
    const u32 at = u32(std::ranges::mismatch(expected, found).in1 - expected.begin());
    return 0x80000000 + (at < kSize ? at : at - kSize + kLinks);
}

struct MovingUnit : UnitFixture {
    const Ptr<Unit> unit = make_mover();

    MovingUnit() {
        profile->number = 1;
        profile->walking_speed = 1000;
        profile->loaded_speed = 600;
        profile->heavy_speed = 300;
        profile->jump_speed = -100;
        profile->acceleration = 100;
        profile->drag = 50;
        profile->turn_rate = 200;
        for (u32 kind = 0; kind < 11; ++kind)
            ground_kinds[kind].top_speed = 64;  // so that these are 64ths, as velocities
    }
    // What two versions make of the same unit. -1: the same, else the first offset that differs
    template <class Fast, class Slow>
    s32 difference(Fast fast, Slow slow) {
        const RawRecord record{unit.address};
        const RawRecord::Bytes before = record.bytes();
        fast();
        const RawRecord::Bytes expected = record.bytes();
        record.restore(before);
        slow(record);
        const RawRecord::Bytes found = record.bytes();
        const auto at = std::ranges::mismatch(expected, found).in1;
        return at == expected.end() ? -1 : s32(at - expected.begin());
    }
    Ptr<Unit> make_mover(u32 team = 0) {
        const Ptr<Unit> made = make_unit(team);
        actor_take_cylinder(made);
        return made;
    }
};
