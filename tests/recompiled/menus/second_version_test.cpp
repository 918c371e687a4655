// The player set-up and the menus' texts once more, plainly step by step, against the real ones on random input.
#include "tests/recompiled/menus/menu_fixture.h"

#include <array>
#include <random>

namespace {

struct MenuSecondVersion : MenuFixture {
    std::mt19937 random{1};
    u32 below(u32 end) { return u32(random() % end); }
};

// --- The player set-up -----------------------------------------------------------------------------

struct PlainSetup {
    struct Slot {
        s32 row, side, state, rating;
        bool operator==(const Slot&) const = default;
    };
    std::array<Slot, 4> slots{};
    std::array<s32, 4> kept{};
    s32 cursor = 0, edits = 0, teams = 0;
    bool operator==(const PlainSetup&) const = default;

    bool others_have(s32 i, s32 side) const {
        for (s32 j = 0; j < 4; ++j)
            if (j != i && slots[u32(j)].side == side) return true;
        return false;
    }
    void next_side(s32 i) {
        s32& side = slots[u32(i)].side;
        do {
            if (++side == 9) side = 0;
            if (side == 3) side = 4;
        } while (others_have(i, side));
    }
    void previous_side(s32 i) {
        s32& side = slots[u32(i)].side;
        do {
            if (--side == -1) side = 8;
        } while (side == 3 || others_have(i, side));
    }
    void take_kept_side(s32 i) {
        slots[u32(i)].side = kept[u32(i)] == 0 ? 8 : kept[u32(i)] - 1;
        next_side(i);
    }

    void move(u16 pad) {
        if (edits) {
            if (pad & kPadTriangle) edits = 0, slots[u32(cursor)].row = 1;
            return;
        }
        if (pad & kPadCross) edits = 1;
        s32 beside = 0, across = 0;
        if (pad & (kPadLeft | kPadRight)) beside = 1, across = 2;
        else if (pad & (kPadUp | kPadDown)) beside = 2, across = 1;
        else return;
        s32 target = cursor ^ beside;
        if (cursor != beside) {
            if (slots[u32(target)].state == 2) target ^= across;
            if (target != 0 && slots[u32(target)].state == 2) return;
        }
        slots[u32(target)].row = 1;
        cursor = target;
    }

    void join(const std::array<u16, 4>& pads, const std::array<bool, 4>& has_pad) {
        for (u32 i = 1; i < 4; ++i) {
            Slot& slot = slots[i];
            if (!has_pad[i]) {
                if (slot.state == 2) slot.state = 1, slot.row = 1;
            } else if (slot.state == 2) {
                if (pads[i] & kPadTriangle) slot.state = 1, slot.row = 1;
            } else if (pads[i] & kPadCircle) {
                if (slot.state == 0) take_kept_side(s32(i));
                slot.state = 2;
                slot.row = 1;
                while (cursor != 0 && slots[u32(cursor)].state == 2) cursor = (cursor + 1) & 3, edits = 0;
                return;
            }
        }
    }

    void edit(s32 i, u16 pad) {
        Slot& slot = slots[u32(i)];
        if (slot.row == 0) {
            if (slot.state == 2) {
                slot.row = 1;
                return;
            }
            if (pad & kPadDown) slot.row = 1;
            if (pad & (kPadLeft | kPadRight)) {
                if (slot.state == 0) {
                    slot.state = 1;
                    take_kept_side(i);
                } else if (teams > 2) {
                    kept[u32(i)] = slot.side;
                    slot.state = 0;
                    slot.side = 3;
                }
            }
        } else if (slot.row == 1) {
            if (pad & kPadRight) next_side(i);
            else if (pad & kPadLeft) previous_side(i);
            else if (pad & kPadUp) slot.row = slot.state == 2 ? 1 : 0;
            else if (pad & kPadDown) slot.row = 2;
        }
        if (slot.row != 2) return;
        if (pad & kPadLeft) slot.rating -= slot.rating >= 1;
        else if (pad & kPadRight) slot.rating += slot.rating <= 4;
        else if (pad & kPadUp) slot.row = 1;
    }

    void frame(const std::array<u16, 4>& pads, const std::array<bool, 4>& has_pad) {
        move(pads[0]);
        join(pads, has_pad);
        for (s32 i = 0; i < 4; ++i) {
            if (!(i != 0 && slots[u32(i)].state == 2) && !(edits && cursor == i)) continue;
            if (cursor == i && slots[u32(i)].state == 0) slots[u32(i)].row = 0;
            edit(i, cursor == i ? pads[0] : has_pad[u32(i)] ? pads[u32(i)] : u16(0));
        }
        for (Slot& slot : slots)
            if (slot.state == 0) slot.side = 3;
        for (s32 i = 0; i < 4; ++i) {
            if (slots[u32(i)].state == 0 || slots[u32(i)].side != 3) continue;
            s32 side = 0;
            while (side == 3 || others_have(i, side)) ++side;
            slots[u32(i)].side = side;
        }
        teams = 0;
        for (const Slot& slot : slots) teams += slot.state != 0;
    }
};

TEST_F(MenuSecondVersion, OfThePlayerSetup) {
    constexpr u16 kButtons[] = {kPadLeft, kPadRight, kPadUp, kPadDown, kPadCross, kPadCircle, kPadTriangle, kPadSquare};
    PlainSetup expected;
    expected.slots = {{{1, 0, 2, 0}, {1, 1, 1, 5}, {1, 3, 0, 2}, {1, 3, 0, 3}}};
    expected.kept = {0, 1, 2, 4};
    expected.teams = 2;
    for (u32 i = 0; i < 4; ++i) {
        const PlainSetup::Slot& slot = expected.slots[i];
        player_slots[i].row = s16(slot.row);
        player_slots[i].side = s16(slot.side);
        player_slots[i].state = s16(slot.state);
        player_slots[i].rating = s16(slot.rating);
        game_options->side[i] = u16(expected.kept[i]);
    }
    mnu_setup_count_teams();

    std::array<bool, 4> has_pad = {true, true, true, true};
    for (u32 frame = 0; frame < 20000; ++frame) {
        std::array<u16, 4> pads{};
        for (u32 i = 0; i < 4; ++i) {
            for (u32 n = below(3); n > 0; --n) pads[i] |= kButtons[below(8)];
            if (i != 0 && below(50) == 0) has_pad[i] = !has_pad[i];
            match_settings->pad[i] = has_pad[i] ? u8(i) : u8(20 + i);
        }
        if (!expected.edits) pads[0] &= u16(~kPadTriangle);  // would leave the screen
        for (u32 i = 0; i < 4; ++i) game_pads[i].pressed = pads[i];

        sys_frame_reset_prims();
        sys_ot_clear();
        mnu_setup_screen(cpu, false);
        expected.frame(pads, has_pad);

        PlainSetup real;
        for (u32 i = 0; i < 4; ++i) {
            const MenuPlayerSlot& slot = player_slots[i];
            real.slots[i] = {slot.row, slot.side, slot.state, slot.rating};
            real.kept[i] = game_options->side[i];
        }
        real.cursor = *menu_slot;
        real.edits = s32(*edits_slot);
        real.teams = *human_teams + *computer_teams;
        ASSERT_EQ(real, expected) << frame;
    }
}

// --- Texts -----------------------------------------------------------------------------------------

struct Letter {
    s32 x, y;
    u32 colour;
    bool operator==(const Letter&) const = default;
};

s32 width_of(const std::string& text, std::size_t from, const FontRecord& font, s32 gap) {
    s32 width = 0;
    for (; from < text.size() && text[from] != '\n'; ++from)
        if (font.index[u8(text[from])]) width += font.glyph(u8(text[from])).width + gap;
    return width;
}

u32 colour_at(s32 sum, u32 brightness) {
    const s32 band = sum >> 6, r = band - 3 * (band / 3), t = r == 0 ? 2 : r - 1;
    const u32 level = u32((sum >> 2) & 15) * 8;
    const u32 c0 = (level << (8 * (r & 3))) + ((127 - level) << (8 * (t & 3))) + 0x202020;
    u32 colour = 0;
    for (u32 channel = 0; channel < 3; ++channel)
        colour |= (((brightness * ((c0 >> (8 * channel)) & 0xFF)) >> 7) & 0xFF) << (8 * channel);
    return colour;
}

TEST_F(MenuSecondVersion, OfTexts) {
    constexpr std::string_view kCharacters = "AABCDEZ.~\n\n_x";
    const Ptr<FontHandle> fonts[] = {*small_font, *medium_font, *large_font};
    for (u32 round = 0; round < 5000; ++round) {
        std::string text;
        for (u32 n = 1 + below(12); n > 0; --n) text += kCharacters[below(u32(kCharacters.size()))];
        if (text.back() == '_') text += 'x';
        const u32 which = below(3), alignment = std::array<u32, 4>{0, 1, 2, 4}[below(4)];
        const u32 style = alignment | (below(2) ? 0x40 : 0) | (below(2) ? 0x20 : 0), colour = below(0x1000000);
        const s32 at_x = s32(below(900)) - 200, at_y = s32(below(400)) - 100;
        const FontRecord& font = *fonts[which]->font;
        const s32 gap = which == 0 ? 1 : 2, high = font.glyph('A').height;

        s32 x = at_x, y = at_y;
        const s32 width = width_of(text, 0, font, gap);
        if (alignment == 1) x = (640 - width) >> 1;
        if (alignment == 2) x -= width >> 1;
        if (alignment == 4) x -= width;
        s32 start = x, min_x = 0x7FFF, min_y = 0x7FFF, max_x = -0x8000, max_y = -0x8000;
        u32 breaks = 0;
        std::vector<Letter> letters;
        for (std::size_t i = 0; i < text.size(); ++i) {
            min_x = std::min(min_x, x);
            min_y = std::min(min_y, y);
            const u8 c = u8(text[i]);
            if (c == '\n') {
                ++breaks;
                y += high + 2;
                if (alignment == 4) start = at_x - width_of(text, i + 1, font, gap);
                x = start;
            } else if (c == '_') {
                ++i;
            } else if (font.index[c]) {
                letters.push_back({x, y + font.glyph(c).drop, style & 0x40 ? colour_at(x + y, colour & 0xFF) : colour});
                x += font.glyph(c).width + gap;
            }
            max_x = std::max(max_x, x);
            max_y = std::max(max_y, y);
        }

        sys_frame_reset_prims();
        sys_ot_clear();
        EXPECT_EQ(mnu_draw_text(fonts[which], s16(at_x), s16(at_y), write(text), style, colour), breaks);
        std::vector<Letter> real;
        for (const Packet packet : drawn(kTextLayer))
            real.insert(real.begin(), {s16(packet[3] & 0xFFFF), s16(packet[3] >> 16), packet[2] & 0xFFFFFF});
        ASSERT_EQ(real, letters) << text;
        if (!(style & 0x20)) continue;
        const Packet box = drawn(kBoxLayer).at(0);
        ASSERT_EQ(box[3], packet_pair(min_x, min_y)) << text;
        ASSERT_EQ(box[4], packet_pair(max_x - min_x, max_y - min_y + high)) << text;
    }
}

}  // namespace
