#include "menus/images.h"

#include "host/log.h"
#include "menus/battles.h"
#include "sdk/drawing/tim.h"
#include "sys/files.h"
#include "sys/options.h"

// --- One picture -----------------------------------------------------------------------------------

void place_image(CpuState& cpu, Ptr<MenuImage> image, Ptr<PaletteRows> rows, s16 rows_below) {
    cpu_enter(cpu);
    constexpr u32 kLongColumn = 640, kShortColumn = 1008;
    constexpr u16 kPixelsPerUnit[] = {4, 2, 1, 0};
    const StackLocal<TimImageInfo> info(cpu);
    sdk_tim_open(image->tim);
    if (!sdk_tim_read(cpu, info)) {
        log_printf("menus: there is no picture at %08X\n", image->tim.get());
        image->width = image->height = 0;
        return;
    }
    const Ptr<GpuRect> place = info->pixel_rect;
    if (rows_below) place->y += rows_below;
    sdk_gpu_load_image(cpu, place, info->pixels);
    sdk_gpu_draw_sync(cpu, 0);

    const u32 x = u32(place->x), y = u32(place->y), depth = info->mode & 3;
    image->page = u16((x >> 6 & 15) | (y >> 4 & 0x10) | (y & 0x200) << 2 | depth << 7);
    if (info->clut && depth == 1) {
        image->clut = sdk_gpu_load_clut(cpu, info->clut, kLongColumn, rows->long_row);
        --rows->long_row;
    }
    if (info->clut && depth == 0) {
        image->clut = sdk_gpu_load_clut16(cpu, info->clut, kShortColumn, rows->short_row);
        ++rows->short_row;
    }
    image->u = u16(kPixelsPerUnit[depth] * (x & 63));
    image->v = u16(y & 0xFF);
    image->width = u16(kPixelsPerUnit[depth] * place->w);
    image->depth = u16(depth);
    image->height = u16(place->h);
}

void mnu_image_upload(CpuState& cpu, u32 image, bool) { place_image(cpu, menu_images + image, palette_rows); }

void mnu_image_load_file(CpuState& cpu, s16 file, u32 image) {
    cpu_enter(cpu);
    const u32 block = sys_file_load_start(cpu, file, kHeapTop);
    sys_file_load_wait(cpu);
    if (!block) return;
    menu_images[image].tim = block;
    mnu_image_upload(cpu, image, true);
    sys_heap_free(block, kHeapTop);
}

// --- Rows for colour tables ------------------------------------------------------------------------

void mnu_palette_rows_reset() {
    palette_rows->long_row = 511;
    palette_rows->short_row = 256;
}

static void copy_rows(Ptr<PaletteRows> to, Ptr<PaletteRows> from) {
    to->long_row = from->long_row;
    to->short_row = from->short_row;
}
void mnu_palette_rows_save() { copy_rows(saved_palette_rows, palette_rows); }
void mnu_palette_rows_restore() { copy_rows(palette_rows, saved_palette_rows); }

// --- Archives of pictures --------------------------------------------------------------------------

namespace {

constexpr s16 kImages = 387, kFixedImages = 388, kImagesByLanguage = 389, kFixedImagesByLanguage = 390,
              kLateImages = 391, kToyPictures = 392;

s16 in_language(s16 first_file) { return s16(first_file + s16(game_options->language)); }

// Names the archive's pictures, from this number on. Null: it could not be read.
Ptr<BindArchive> load_images(CpuState& cpu, s16 file, HeapStack stack, u32 first) {
    const Ptr<BindArchive> archive = sys_file_load_bind(cpu, file, stack);
    if (!archive) return {};
    for (u32 i = 0; i < archive->entries && first + i < kMenuImages; ++i)
        menu_images[first + i].tim = archive.address + bind_entries(archive)[i].offset;
    return archive;
}

void load_fixed_images(CpuState& cpu, s16 file, u32 first) {
    const Ptr<BindArchive> archive = load_images(cpu, file, kHeapTop, first);
    if (!archive) return;
    for (u32 i = 0; i < archive->entries && first + i < kMenuImages; ++i) mnu_image_upload(cpu, first + i, true);
    sys_heap_free(archive.address, kHeapTop);
}

}  // namespace

void mnu_load_image_archives(CpuState& cpu) {
    cpu_enter(cpu);
    load_images(cpu, in_language(kImagesByLanguage), kHeapBottom, 0);
    load_images(cpu, kImages, kHeapBottom, 35);
    load_images(cpu, kLateImages, kHeapBottom, 57);
}

void mnu_load_uploaded_images(CpuState& cpu) {
    cpu_enter(cpu);
    load_fixed_images(cpu, in_language(kFixedImagesByLanguage), 238);
    load_fixed_images(cpu, kFixedImages, 246);
}

// Each member begins with a word that nobody reads.
void mnu_load_toy_pictures(CpuState& cpu) {
    cpu_enter(cpu);
    constexpr u32 kMostLists = 26;
    const Ptr<BindArchive> archive = sys_file_load_bind(cpu, kToyPictures, kHeapTop);
    if (!archive) return;
    for (u32 i = 0; i < archive->entries && i < kMostLists; ++i)
        toy_pictures[i] = Ptr<Ram<u16>>{archive.address + bind_entries(archive)[i].offset + 4};
}

static const TranslatedFunctions functions(kMnu, {
    {0x800CADEC, translated<mnu_image_upload>},
    {0x800CAFA8, translated<mnu_palette_rows_reset>},
    {0x800CAFC4, translated<mnu_palette_rows_save>},
    {0x800CAFE8, translated<mnu_palette_rows_restore>},
    {0x800CB024, translated<mnu_load_image_archives>},
    {0x800CB16C, translated<mnu_image_load_file>},
    {0x800CB20C, translated<mnu_load_uploaded_images>},
    {0x800CB344, translated<mnu_load_toy_pictures>},
});
