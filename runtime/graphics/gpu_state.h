// The graphics processor from the inside, for the front end's own files. Functions stand under the file that holds
// them.
#pragma once
#include "graphics/gpu.h"

// A rectangle of VRAM whose pixels pass through the ports in row order, two a word.
struct VramTransfer {
    s32 x = 0, y = 0, width = 0, height = 0;
    s32 position = 0;  // pixels done
    bool active = false;

    s32 count() const { return width * height; }
};

// The registers, with their values after a reset.
struct GpuState {
    DrawState draw;
    s16 offset_x = 0, offset_y = 0;  // added to every vertex

    u32 display_x = 0, display_y = 0;
    u32 display_mode = 0;  // as GP1 08 gave it
    u32 horizontal_range = 0xC60260, vertical_range = 0x3FC10;
    bool display_disabled = true;
    bool interrupt = false;
    u32 dma_direction = 0;

    u32 packet[12] = {};  // the words so far
    s32 packet_position = 0, packet_length = 0;
    bool polyline_goes_on = false;  // it has drawn a line

    bool has_drawn = false;  // or VRAM has changed otherwise, since the last frame window began
    VramTransfer upload, read;
    Vram* read_source = &gpu_vram;

    bool is_interlaced() const { return (display_mode & 0x24) == 0x24; }
};
inline GpuState gpu;
inline u32 gpu_field;  // the half of an interlaced picture that is shown, 0 or 1

// --- gpu.cpp
bool gpu_texture_disabled();

// --- gpu_packets.cpp
void gpu_abandon_packet();

// --- gpu_transfers.cpp: the memory commands, given their packet's words
void gpu_fill(const u32* packet);
void gpu_copy(const u32* packet);
void gpu_start_upload(const u32* packet);
u32 gpu_take_pixels(const u32* words, u32 count);  // how many of the words belong to the upload
void gpu_start_read(const u32* packet);
u32 gpu_next_pixel();
void gpu_vram_changed();  // by anything but drawing

// --- gpu_frame.cpp
void gpu_submit_primitive(const Primitive&);
void gpu_new_frame_window();  // the game begins its next frame

// --- letter_lines.cpp
bool gpu_hold_letter(const Primitive&);  // false: it is no letter of another font
void gpu_flush_letters();

// --- anchoring.cpp
void gpu_add_primitive(const Primitive&);
void gpu_flush_2d(bool force_world = false);
void gpu_anchoring_flip();
void gpu_anchoring_new_frame();
void gpu_anchoring_reset();
