#include "console/interrupts.h"
#include "graphics/gpu_state.h"
#include "graphics/gpu_trace.h"
#include "graphics/hooks.h"
#include "graphics/icons.h"
#include "graphics/world_vertices.h"
#include "host/log.h"

#include <cstdlib>

namespace {

constexpr u32 kGpuInterrupt = 1;

// Bits of a drawing command.
constexpr u32 kRawBit = 1 << 24, kSemiBit = 1 << 25, kTexturedBit = 1 << 26, kQuadBit = 1 << 27, kGouraudBit = 1 << 28,
              kPolylineBit = 1 << 27, kSizeBits = 3 << 27;

enum CommandKind { kOther, kPolygon, kLine, kRectangle };
CommandKind kind_of(u32 command) { return command >= 0x20 && command < 0x80 ? CommandKind(command >> 5) : kOther; }

bool is_polyline(u32 word) { return kind_of(word >> 24) == kLine && (word & kPolylineBit); }

s32 packet_length(u32 word) {
    const bool gouraud = word & kGouraudBit, textured = word & kTexturedBit;
    const u32 command = word >> 24;
    switch (kind_of(command)) {
        case kPolygon: {
            const s32 corners = word & kQuadBit ? 4 : 3;
            return 1 + corners * (textured ? 2 : 1) + (gouraud ? corners - 1 : 0);
        }
        case kLine: return gouraud ? 4 : 3;
        case kRectangle: return 2 + textured + !(word & kSizeBits);
        case kOther: break;
    }
    if (command == 0x02) return 3;
    if (command < 0x80 || command >= 0xE0) return 1;
    return command < 0xA0 ? 4 : 3;
}

// --- Drawing -----------------------------------------------------------------------------------------

s32 signed_11_bits(u32 value) { return s32(value << 21) >> 21; }

void set_place(PrimitiveVertex& vertex, u32 word) {
    vertex.x = gpu.offset_x + signed_11_bits(word);
    vertex.y = gpu.offset_y + signed_11_bits(word >> 16);
}

void set_colour(PrimitiveVertex& vertex, u32 word) {
    vertex.r = u8(word);
    vertex.g = u8(word >> 8);
    vertex.b = u8(word >> 16);
}

void set_texel(PrimitiveVertex& vertex, u32 word) {
    vertex.u = u8(word);
    vertex.v = u8(word >> 8);
}

u32 mode_of(u32 command, bool textured, bool gouraud) {
    u32 mode = 0;
    if (textured) mode |= kTextured;
    if (textured && (command & kRawBit)) mode |= kRawTexture;
    if (command & kSemiBit) mode |= kSemiTransparent;
    if (gouraud) mode |= kGouraud;
    return mode;
}

// Pieces of the HUD that the modern HUD takes over. True: the game's own is not drawn.
bool hud_takes(const Primitive& record) {
    const u32 hud_class = gpu_packet_marks.hud_class;
    if (hud_class == kHudKept && record.kind == Primitive::polygon) hud_keep_primitive(record);
    return hud_class == kHudKept || hud_class == kHudLeftOut;
}

// The geometry coprocessor rounded the vertices to pixels; renderers with smaller pixels want to know what was lost.
// The depth counts only when all of them are known: a mixture would bend the texture.
void refine_vertices(Primitive& polygon) {
    const PreciseVertex* precise[4] = {};
    int known = 0;
    for (int i = 0; i < polygon.count; ++i) {
        const PrimitiveVertex& vertex = polygon.vertex[i];
        precise[i] = world_vertices.find(vertex.x - gpu.offset_x, vertex.y - gpu.offset_y);
        known += precise[i] != nullptr;
    }
    for (int i = 0; i < polygon.count; ++i) {
        if (!precise[i]) continue;
        polygon.vertex[i].exact = true;
        polygon.vertex[i].fx = precise[i]->fx;
        polygon.vertex[i].fy = precise[i]->fy;
        if (known == polygon.count) polygon.vertex[i].w = precise[i]->depth;
    }
}

// Among letters that shimmer a prompt keeps its own colours. It may be dimmed.
void keep_colours(PrimitiveVertex& corner) {
    constexpr u8 kAsItIs = 0x80;
    if (corner.r != corner.g || corner.g != corner.b) corner.r = corner.g = corner.b = kAsItIs;
}

// Some quads name the first texel beyond their texture, some the last one of it.
void recognise_prompt(Primitive& quad) {
    const TexelBox box = texel_box(quad);
    icons_match(quad.state, box.u, box.v, box.width - 1, box.height - 1);
    if (quad.state.icon < 0) icons_match(quad.state, box.u, box.v, box.width, box.height);
}

void draw_polygon(const u32* word) {
    const u32 command = *word;
    const bool textured = command & kTexturedBit, gouraud = command & kGouraudBit;
    Primitive polygon{.kind = Primitive::polygon, .count = u8(command & kQuadBit ? 4 : 3)};
    u32 colour = *word++;
    for (int i = 0; i < polygon.count; ++i) {
        PrimitiveVertex& vertex = polygon.vertex[i];
        if (gouraud && i > 0) colour = *word++;
        set_colour(vertex, colour);
        set_place(vertex, *word++);
        if (!textured) continue;
        set_texel(vertex, *word);
        const u32 high = *word++ >> 16;
        if (i == 0) gpu.draw.clut = u16(high);
        if (i == 1) gpu.draw.texpage = u16((gpu.draw.texpage & ~0x9FF) | (high & 0x9FF));
    }
    if (gpu_packet_marks.left_out) return;

    const bool shows_texture = textured && !gpu_texture_disabled();
    polygon.mode = mode_of(command, shows_texture, gouraud);
    polygon.state = gpu.draw;
    polygon.state.dither = (gpu.draw.texpage & 0x200) && (gouraud || (shows_texture && !(command & kRawBit)));
    if (hud_takes(polygon)) return;

    if (world_vertices.precise && !gpu_packet_marks.injected) refine_vertices(polygon);
    if (shows_texture) {
        gpu_trace_record(polygon);
        if (polygon.count == 4) recognise_prompt(polygon);
    }
    gpu_add_primitive(polygon);
}

// Colour and vertex twice; a flat line has only the first colour.
void draw_line(const u32* word) {
    const u32 command = word[0];
    const bool gouraud = command & kGouraudBit;
    Primitive line{.kind = Primitive::line, .count = 2};
    line.mode = mode_of(command, false, gouraud);
    set_colour(line.vertex[0], word[0]);
    set_place(line.vertex[0], word[1]);
    set_colour(line.vertex[1], word[gouraud ? 2 : 0]);
    set_place(line.vertex[1], word[gouraud ? 3 : 2]);
    line.state = gpu.draw;
    if (gpu_packet_marks.left_out || hud_takes(line)) return;
    if (std::abs(line.vertex[0].x - line.vertex[1].x) >= 1024) return;
    if (std::abs(line.vertex[0].y - line.vertex[1].y) >= 512) return;
    gpu_add_primitive(line);
}

void draw_rect(const u32* word) {
    static constexpr s32 kSizes[] = {0, 1, 8, 16};
    const u32 command = word[0];
    const bool textured = command & kTexturedBit;
    Primitive rect{.kind = Primitive::rectangle, .count = 1};
    rect.width = rect.height = kSizes[command >> 27 & 3];
    if (rect.width == 0) {
        const u32 size = word[textured ? 3 : 2];
        rect.width = size & 0x3FF;
        rect.height = size >> 16 & 0x1FF;
        if (rect.width == 0 || rect.height == 0) return;
    }
    set_colour(rect.vertex[0], command);
    set_place(rect.vertex[0], word[1]);
    if (textured) {
        set_texel(rect.vertex[0], word[2]);
        gpu.draw.clut = u16(word[2] >> 16);
    }
    if (gpu_packet_marks.left_out) return;

    rect.mode = mode_of(command, textured, false);
    rect.flip_x = gpu.draw.texpage & 0x1000;
    rect.flip_y = gpu.draw.texpage & 0x2000;
    rect.state = gpu.draw;
    if (hud_takes(rect)) return;

    if (textured && !rect.flip_x && !rect.flip_y) {
        const TexelBox box = texel_box(rect);
        icons_match(rect.state, box.u, box.v, box.width, box.height);
        if (rect.state.icon >= 0) keep_colours(rect.vertex[0]);
        lang_glyph_lookup(rect.state, box.u, box.v, box.width, box.height);
    }
    if (!textured && gpu_trace_active()) log_printf("  rect color %06X\n", command & 0xFFFFFF);
    gpu_trace_record(rect);
    if (!gpu_hold_letter(rect)) gpu_add_primitive(rect);
}

// --- Packets -----------------------------------------------------------------------------------------

void set_draw_state(u32 command, u32 word) {
    DrawState& draw = gpu.draw;
    switch (command) {
        case 0xE1: draw.texpage = word & 0x3FFF; break;
        case 0xE2:
            draw.window_mask_x = word & 31;
            draw.window_mask_y = word >> 5 & 31;
            draw.window_offset_x = word >> 10 & 31;
            draw.window_offset_y = word >> 15 & 31;
            break;
        case 0xE3:
            draw.area_x1 = word & 0x3FF;
            draw.area_y1 = word >> 10 & 0x1FF;
            break;
        case 0xE4:
            draw.area_x2 = word & 0x3FF;
            draw.area_y2 = word >> 10 & 0x1FF;
            break;
        case 0xE5:
            gpu.offset_x = s16(signed_11_bits(word));
            gpu.offset_y = s16(signed_11_bits(word >> 11));
            break;
        case 0xE6:
            draw.set_mask = word & 1;
            draw.check_mask = word & 2;
            if (gpu_trace_active()) log_printf("  e6 %X\n", word & 3);
            break;
    }
}

void execute_packet(const u32* packet) {
    const u32 command = packet[0] >> 24;
    switch (kind_of(command)) {
        case kPolygon: return draw_polygon(packet);
        case kLine: return draw_line(packet);
        case kRectangle: return draw_rect(packet);
        case kOther: break;
    }
    if (command >= 0xE1 && command <= 0xE6) return set_draw_state(command, packet[0]);
    if (command < 0x02) return;

    gpu_flush_2d();
    if (command == 0x02) gpu_fill(packet);
    if (command == 0x1F) {
        gpu.interrupt = true;
        irq_raise(kGpuInterrupt);
    }
    switch (command >> 5) {
        case 4: return gpu_copy(packet);
        case 5: return gpu_start_upload(packet);
        case 6: return gpu_start_read(packet);
    }
}

// A polyline is a line packet that goes on: each line's end is the next one's beginning.
void continue_polyline(u32* packet) {
    if (packet[0] & kGouraudBit) packet[0] = (packet[0] & 0xFF000000) | (packet[2] & 0xFFFFFF);
    packet[1] = packet[gpu.packet_length - 1];
    gpu.packet_position = 2;
    gpu.polyline_goes_on = true;
}

void take_packet_word(u32 word) {
    const bool may_end = gpu.polyline_goes_on && gpu.packet_position == 2;
    if (may_end && (word & 0xF000F000) == 0x50005000) return gpu_abandon_packet();
    gpu.packet[gpu.packet_position++] = word;
    if (gpu.packet_position == 1) gpu.packet_length = packet_length(word);
    if (gpu.packet_position < gpu.packet_length) return;
    execute_packet(gpu.packet);
    if (is_polyline(gpu.packet[0])) continue_polyline(gpu.packet);
    else gpu_abandon_packet();
}

}  // namespace

void gpu_abandon_packet() {
    gpu.packet_position = 0;
    gpu.polyline_goes_on = false;
}

void gpu_gp0_block(const u32* words, u32 count) {
    while (count > 0) {
        u32 taken = 1;
        if (gpu.upload.active) taken = gpu_take_pixels(words, count);
        else take_packet_word(*words);
        words += taken;
        count -= taken;
    }
}

void gpu_gp0_write(u32 word) { gpu_gp0_block(&word, 1); }
