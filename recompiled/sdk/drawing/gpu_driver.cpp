#include "sdk/drawing/gpu_driver.h"

#include "sdk/drawing/gpu_queue.h"

namespace {

enum DisplayCommand : u32 {
    kDmaOff = 0x04000000,
    kDmaToGpu = 0x04000002,
    kDmaFromGpu = 0x04000003,
    kAsk = 0x10000000,  // the answer is read from the data port
};
enum Question : u32 { kAreaStart = 3, kAreaEnd = 4, kOffset = 5, kVersion = 7 };

u32 sdk_gpu_drv_status() { return *gpu_ports->control; }
void sdk_gpu_drv_control(u32 command) { *gpu_ports->control = command; }
void sdk_gpu_drv_nothing() {}

u32 sdk_gpu_drv_get_info(u32 question) {
    *gpu_ports->control = kAsk | question;
    return *gpu_ports->data & 0xFFFFFF;
}

void write_data(Ptr<Ram<u32>> words, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) *gpu_ports->data = words[i];
}
u32 sdk_gpu_drv_write_words(Ptr<Ram<u32>> words, u32 count) {
    *gpu_ports->control = kDmaOff;
    write_data(words, count);
    return 0;
}

void start_dma(const DmaPorts& dma, u32 address, u32 size, u32 control) {
    *dma.address = address;
    *dma.size = size;
    *dma.control = control;
}

void sdk_gpu_drv_send_list(Packet first) {
    *gpu_ports->control = kDmaToGpu;
    start_dma(gpu_ports->transfer, first.address, 0, 0x01000401);
}

s32 sdk_gpu_drv_clear_otag(CpuState& cpu, Packet table, u32 entries) {
    cpu_enter(cpu);
    const DmaPorts& dma = gpu_ports->clear_table;
    *gpu_ports->dma_enable |= dma_channel_on(kDmaClear);
    *dma.control = 0;
    start_dma(dma, (table + (entries - 1)).address, entries, 0x11000002);
    return gpu_wait_until(cpu, [&] { return !(*dma.control & kDmaRunning); }) ? s32(entries) : -1;
}

// --- Fills ---------------------------------------------------------------------------------------

constexpr Packet fill_packet{0x80012620}, restore_packet{0x80012648};

void limit_size(GpuRect& area, s32 width, s32 height) {
    area.w = s16(gpu_limit(area.w, width));
    area.h = s16(gpu_limit(area.h, height));
}

// The GPU's own fill knows only blocks of 64 pixels. Others are drawn as a rectangle, for which the drawing area is all
// of VRAM for a moment.
void sdk_gpu_drv_clear(Ptr<GpuRect> area, u32 colour) {
    limit_size(*area, gpu_library->state.width - 1, gpu_library->state.height - 1);
    const u32 place = packet_pair(area->x, area->y), size = packet_pair(area->w, area->h), rgb = colour & 0xFFFFFF;
    const u32 mode = 0xE1000000 | (*gpu_ports->control & 0x7FF) | (colour & kFillDisplayToo ? 0x400 : 0);

    if (area->x % 64 == 0 && area->w % 64 == 0) {
        fill_packet[0] = kEndOfList;
        packet_write(fill_packet, {0xE6000000, mode, 0x02000000 | rgb, place, size});
    } else {
        fill_packet[0] = packet_link(restore_packet);
        packet_write(fill_packet, {0xE3000000, 0xE4FFFFFF, 0xE5000000, 0xE6000000, mode, kDrawBox | rgb, place, size});
        restore_packet[0] = kEndOfList;
        packet_write(restore_packet,
                     {0xE3000000 | sdk_gpu_drv_get_info(kAreaStart), 0xE4000000 | sdk_gpu_drv_get_info(kAreaEnd),
                      0xE5000000 | sdk_gpu_drv_get_info(kOffset)});
    }
    sdk_gpu_drv_send_list(fill_packet);
}

// --- Pixels to and from VRAM -----------------------------------------------------------------------

constexpr u32 kBlock = 16;  // words that DMA moves at a time; what is left over goes through the port, first

// Gives how many words there are to move; 0: none, or the GPU does not answer.
u32 start_pixels(CpuState& cpu, GpuRect& area, u32 command) {
    limit_size(area, gpu_library->state.width, gpu_library->state.height);
    const u32 words = u32(area.w * area.h + 1) / 2;
    if (words == 0 || !gpu_wait_until(cpu, gpu_is_ready)) return 0;

    *gpu_ports->control = kDmaOff;
    for (u32 word : {0x01000000u, command, packet_pair(area.x, area.y), packet_pair(area.w, area.h)})
        *gpu_ports->data = word;
    return words;
}

void move_blocks(Ptr<Ram<u32>> pixels, u32 blocks, DisplayCommand direction, u32 control) {
    if (blocks == 0) return;
    *gpu_ports->control = direction;
    start_dma(gpu_ports->transfer, pixels.address, blocks << 16 | kBlock, control);
}

s32 sdk_gpu_drv_load(CpuState& cpu, Ptr<GpuRect> to, Ptr<Ram<u32>> pixels) {
    cpu_enter(cpu);
    const u32 words = start_pixels(cpu, *to, 0xA0000000), rest = words % kBlock;
    if (words == 0) return -1;
    write_data(pixels, rest);
    move_blocks(pixels + rest, words / kBlock, kDmaToGpu, 0x01000201);
    return 0;
}

s32 sdk_gpu_drv_store(CpuState& cpu, Ptr<GpuRect> from, Ptr<Ram<u32>> pixels) {
    cpu_enter(cpu);
    const u32 words = start_pixels(cpu, *from, 0xC0000000), rest = words % kBlock;
    const auto sends = [] { return *gpu_ports->control >> 27 & 1; };
    if (words == 0 || !gpu_wait_until(cpu, sends)) return -1;
    for (u32 i = 0; i < rest; ++i) pixels[i] = *gpu_ports->data;
    move_blocks(pixels + rest, words / kBlock, kDmaFromGpu, 0x01000200);
    return 0;
}

}  // namespace

u32 sdk_gpu_drv_detect_type(u32 mode) {
    if (sdk_gpu_drv_get_info(kVersion) != 2) {
        *gpu_ports->data = 0xE1001000 | (*gpu_ports->control & 0x3FFF);
        (void)u32(*gpu_ports->data);
        return 0;
    }
    if (!(mode & 8)) return 1;
    *gpu_ports->control = 0x09000001;
    return 2;
}

s32 sdk_gpu_fill_bytes(Ptr<Ram<u8>> to, u8 value, u32 count) {
    cpu_block(count);
    for (u32 i = 0; i < count; ++i) to[i] = value;
    return -1;
}

static const TranslatedFunctions functions(kMain, {
    {0x8001D050, translated<sdk_gpu_drv_status>},
    {0x8001D068, translated<sdk_gpu_drv_clear_otag>},
    {0x8001D148, translated<sdk_gpu_drv_clear>},
    {0x8001D378, translated<sdk_gpu_drv_load>},
    {0x8001D5B4, translated<sdk_gpu_drv_store>},
    {0x8001D834, translated<sdk_gpu_drv_control>},
    {0x8001D848, translated<sdk_gpu_drv_nothing>},
    {0x8001D850, translated<sdk_gpu_drv_write_words>},
    {0x8001D890, translated<sdk_gpu_drv_send_list>},
    {0x8001D8D8, translated<sdk_gpu_drv_get_info>},
    {0x8001E22C, translated<sdk_gpu_drv_detect_type>},
    {0x8001E70C, translated<sdk_gpu_fill_bytes>},
});
