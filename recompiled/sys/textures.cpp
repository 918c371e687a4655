#include "sys/textures.h"

#include "host/log.h"
#include "sdk/drawing/tim.h"
#include "sys/files.h"

#include <algorithm>
#include <array>
#include <optional>
#include <string>

namespace {

// --- Names -----------------------------------------------------------------------------------------

using Name = std::array<u8, 8>;

// "c:\art\hill.tim" becomes "HILL".
Name name_key(Text path) {
    Text file = path;
    for (Text at = path; *at; at = at + 1)
        if (*at == '\\') file = at + 1;
    Name name{};
    for (u32 i = 0; i < name.size() && file[i] && file[i] != '.'; ++i)
        name[i] = file[i] >= 'a' && file[i] <= 'z' ? u8(file[i] - 'a' + 'A') : u8(file[i]);
    return name;
}

void sys_tex_name_key(Text path, Ptr<Ram<u8>> key) {
    const Name name = name_key(path);
    for (u32 i = 0; i < name.size(); ++i) key[i] = name[i];
}

// --- Colour tables: two columns at the right edge ------------------------------------------------

constexpr u32 kColumnRows = 256;
constexpr Ptr<Ram<u16>> rows_used{0x8004995C};  // of each column

bool has_room(u32 column, u32 rows) { return rows_used[column] + rows <= kColumnRows; }

}  // namespace

// The fuller column that has room. Who asks when none has gets rows that are in use.
u32 sys_vram_alloc_rows(u16 rows) {
    const u32 column = has_room(1, rows) && (!has_room(0, rows) || rows_used[0] < rows_used[1]);
    const u32 row = rows_used[column];
    rows_used[column] += rows;
    return column * kColumnRows + row;
}

Ptr<TexturePalette> clut_place(u32 index, s16 rows) {
    const Ptr<TexturePalette> clut = cluts + index;
    clut->place.set(s16(992 + index / kColumnRows * 16), s16(256 + index % kColumnRows), 16, rows);
    clut->id = sdk_gpu_clut_id(clut->place.x, clut->place.y);
    clut->index = u16(index);
    return clut;
}

namespace {

u32 sys_tex_load_clut(CpuState& cpu, Ptr<GpuRect> rect, Ptr<Ram<u32>> colours) {
    cpu_enter(cpu);
    const u16 rows = u16(rect->h);
    if (!has_room(0, rows) && !has_room(1, rows)) {
        log_once("colour tables", "textures: no room for a colour table\n");
        return 0;
    }
    const u32 index = sys_vram_alloc_rows(rows);
    sdk_gpu_load_image(cpu, {clut_place(index, s16(rows)).address}, colours);
    return index;
}

// --- Packed textures -----------------------------------------------------------------------------

struct Position {
    s32 x, y;
};

// A slot of 32 x 128 splits into four quarters, a quarter into four parts of 8 x 32. Numbers go through all slots.
struct Packer {
    alignas(4) Ram<u8> slots;     // in use
    alignas(4) Ram<u16> quarter;  // the next one in the slot that is being split
    alignas(4) Ram<u16> part;
};
static_assert(sizeof(Packer) == 12);
constexpr Ptr<Packer> packer{0x80048150};
constexpr u32 kMostSlots = 48;
constexpr u16 kNone = 0xFFFF;

Position position_of(u32 part) {
    const u32 slot = part / 16, quarter = part / 4 % 4;
    return {s32(640 + slot % 12 * 32 + quarter % 2 * 16 + part % 2 * 8),
            s32(slot / 12 * 128 + quarter / 2 * 64 + part % 4 / 2 * 32)};
}

u32 take_next(Ram<u16>& next) {
    const u16 number = next;
    next = (number + 1) % 4 ? number + 1 : kNone;
    return number;
}

std::optional<Position> take_slot() {
    if (packer->slots >= kMostSlots) return {};
    const u32 slot = packer->slots;
    packer->slots += 1;
    return position_of(slot * 16);
}

std::optional<Position> take_part() {
    if (packer->part != kNone) return position_of(take_next(packer->part));
    if (packer->quarter == kNone) {
        const u32 slot = packer->slots;
        if (!take_slot()) return {};
        packer->quarter = u16(slot * 4);
    }
    packer->part = u16(take_next(packer->quarter) * 4);
    return position_of(take_next(packer->part));
}

// Nothing: there is no room.
std::optional<Position> place_texture(const GpuRect& picture, u8 flags, Ptr<Ram<s16>> x_and_y) {
    if (x_and_y) return Position{x_and_y[0], x_and_y[1]};
    if (flags & kPackTexture) {
        if (picture.w == 8 && (picture.h == 16 || picture.h == 32)) return take_part();
        if (picture.w == 32 && picture.h == 64) return take_slot();
    }
    return Position{picture.x, picture.y};
}

// --- TIM pictures ----------------------------------------------------------------------------------

constexpr u32 kDepth = 3, kHasClut = 8;

// The size comes from a file: no more is changed than a column of colour tables can hold.
void make_translucent(Ptr<TimBlock> table, bool black_too) {
    const u32 size = std::clamp<u32>(table->size, sizeof(TimBlock), sizeof(TimBlock) + kColumnRows * 32);
    Ptr<Ram<u16>> colour{pixels_of(table).address};
    for (u32 i = 0; i < (size - sizeof(TimBlock)) / 2; ++i)
        if (black_too || colour[i]) colour[i] |= 0x8000;
}

void sys_tex_parse_tim(u32 tim, Ptr<TimImageInfo> info, ClutMode clut_mode) {
    info->mode = *Ptr<Ram<u32>>{tim + 4};
    info->clut_rect = Ptr<GpuRect>{};
    info->clut = Ptr<Ram<u32>>{};
    Ptr<TimBlock> block{tim + 8};
    if (info->mode & kHasClut) {
        info->clut_rect = rect_of(block);
        info->clut = pixels_of(block);
        if (clut_mode != kClutAsItIs) make_translucent(block, clut_mode == kClutTranslucent);
        block.address += block->size & ~3;
    }
    info->pixel_rect = rect_of(block);
    info->pixels = pixels_of(block);
}

u16 page_of(const GpuRect& place, u32 mode) {
    return u16((mode & kDepth) << 7 | (place.y & 0x200) << 2 | (place.x >> 6 & 0xF) | (place.y >> 4 & 0x10));
}

u32 sys_tex_next_index() {
    const u32 index = *texture_count;
    *texture_count += 1;
    return index;
}

constexpr Name kNoTexture{'N', 'O', '_', 'T', 'E', 'X', '!'};

Ptr<NamedTexture> texture_called(const Name& name) {
    if (name == kNoTexture) return {};
    for (u32 i = *texture_count; i-- > 0;)
        if (std::ranges::equal(name, textures[i].name)) return textures + i;
    return {};
}

u32 index_of(Ptr<NamedTexture> texture) { return (texture.address - textures.address) / sizeof(NamedTexture); }

}  // namespace

void sys_tex_reset(CpuState& cpu) {
    cpu_enter(cpu);
    rows_used[0] = rows_used[1] = 0;
    *texture_count = 0;
    packer->slots = 0;
    packer->quarter = packer->part = kNone;

    struct WhiteClut {
        GpuRect rect;
        Ram<u32> colours[8];
    };
    const StackLocal<WhiteClut> white(cpu);
    white->rect.h = 1;
    for (Ram<u32>& two : white->colours) two = 0x7FFF7FFF;
    const Ptr<WhiteClut> at = white;
    sys_tex_load_clut(cpu, {at.address}, FIELD(at, colours));
    sdk_gpu_draw_sync(cpu, 0);
}

u32 sys_tex_register(CpuState& cpu, u32 tim, Text name, u8 flags, Ptr<Ram<s16>> x_and_y, ClutMode clut_mode) {
    cpu_enter(cpu);
    if (const Ptr<NamedTexture> known = texture_called(name_key(name))) return index_of(known);
    if (!tim) return 0;  // its file found no room

    const StackLocal<TimImageInfo> picture(cpu);
    sys_tex_parse_tim(tim, picture, clut_mode);
    const GpuRect& size = *picture->pixel_rect;
    const auto position = *texture_count < kMostTextures ? place_texture(size, flags, x_and_y) : std::nullopt;
    if (!position) {
        log_once("textures", "textures: no room for more\n");
        return 0;
    }

    const u32 index = sys_tex_next_index();
    NamedTexture& texture = textures[index];
    sys_tex_name_key(name, {(textures + index).address});
    texture.place.set(s16(position->x), s16(position->y), size.w, size.h);
    texture.mode = picture->mode;
    texture.page = page_of(texture.place, texture.mode);
    sdk_gpu_load_image(cpu, FIELD(textures + index, place), picture->pixels);
    if (!(flags & kWithoutClut) && texture.mode & kHasClut)
        texture.clut = texture.mode & kDepth ? -1 : s16(sys_tex_load_clut(cpu, picture->clut_rect, picture->clut));
    sdk_gpu_draw_sync(cpu, 0);
    return index;
}

u32 sys_tex_load_file(CpuState& cpu, s16 file, u8 flags, Ptr<Ram<u32>> count) {
    cpu_enter(cpu);
    const u32 block = sys_file_load_start(cpu, file, kHeapTop);
    sys_file_load_wait(cpu);
    u32 first = 0, pictures = 1;
    if (const Ptr<BindArchive> archive{block}; archive->mark == kBindMark) {
        const Ptr<BindEntry> entry = bind_entries(archive);
        pictures = archive->entries;
        for (u32 i = 0; i < pictures; ++i) {
            const Text name{(entry + i).address};
            const u32 index = sys_tex_register(cpu, block + entry[i].offset, name, flags, {}, kClutAsItIs);
            if (i == 0) first = index;
        }
    } else {
        first = sys_tex_register(cpu, block, sys_file_name(file), flags, {}, kClutAsItIs);
    }
    if (count) *count = pictures;
    sys_heap_free(block, kHeapTop);
    return first;
}

Ptr<NamedTexture> sys_tex_find(Text name) {
    const Name key = name_key(name);
    const Ptr<NamedTexture> texture = texture_called(key);
    if (!texture && key[0] && key != kNoTexture) {
        const std::string shown(key.begin(), std::ranges::find(key, 0));
        log_once("texture " + shown, "textures: there is none called \"%s\"\n", shown.c_str());
    }
    return texture;
}

Ptr<TexturePalette> sys_tex_clut(Ptr<NamedTexture> texture) {
    return texture->mode & kDepth ? Ptr<TexturePalette>{} : cluts + u32(texture->clut);
}

static const TranslatedFunctions functions(kSys, {
    {0x8003FB24, translated<sys_tex_parse_tim>},
    {0x8003FC40, translated<sys_tex_reset>},
    {0x8003FCDC, translated<sys_tex_next_index>},
    {0x8003FCF8, translated<sys_vram_alloc_rows>},
    {0x8003FD7C, translated<sys_tex_name_key>},
    {0x8003FE44, translated<sys_tex_register>},
    {0x80040410, translated<sys_tex_load_clut>},
    {0x800404CC, translated<sys_tex_find>},
    {0x80040604, translated<sys_tex_clut>},
    {0x80040644, translated<sys_tex_load_file>},
});
