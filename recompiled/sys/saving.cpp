#include "sys/saving.h"

#include "sys/match_settings.h"
#include "sys/pictures.h"

namespace {

struct SaveTitle {
    Ram<u8> mark[2], icon_frames, blocks;
    Ram<u8> name[92];  // in full-width letters
    Ram<u16> palette[16];
    Ram<u32> icon[16][2];
};
static_assert(sizeof(SaveTitle) == kSaveCopies);

struct SaveFile {
    SaveTitle title;
    SaveCopy copies[3];
};
Ptr<SaveCopy> copy_of(Ptr<SaveFile> file, u32 i) { return Ptr<SaveCopy>{file.address + u32(kSaveCopies)} + i; }

constexpr Ptr<SaveImage> current_image{game_options.address};
constexpr Ptr<Ram<u32>> icon_pixels{0x80042EC4};
constexpr Ptr<Ram<u32>> is_first_load{0x80042F4C};
constexpr s16 kAccessPicture = 765, kCardPicture = 766;

// --- What is written -----------------------------------------------------------------------------

void make_title(SaveTitle& title) {
    constexpr u8 kOneStillFrame = 0x11;
    constexpr char kName[] = "Vorn Gommels";
    constexpr u16 kPalette[16] = {0x0000, 0x0400, 0x7C00, 0x5C00, 0x7FFF, 0x4210, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x7FE0};
    title.mark[0] = 'S';
    title.mark[1] = 'C';
    title.icon_frames = kOneStillFrame;
    title.blocks = 1;
    for (Ram<u8>& byte : title.name) byte = 0;
    for (u32 i = 0; i + 1 < sizeof kName; ++i) {
        const char letter = kName[i];
        title.name[2 * i] = letter == ' ' ? 0x81 : 0x82;
        title.name[2 * i + 1] = u8(letter == ' ' ? 0x40 : letter <= 'Z' ? letter - 'A' + 0x60 : letter - 'a' + 0x81);
    }
    for (u32 i = 0; i < 16; ++i) {
        title.palette[i] = kPalette[i];
        title.icon[i][0] = icon_pixels[2 * i + 1];
        title.icon[i][1] = icon_pixels[2 * i];
    }
}

// The image holds what is on the card, if there is something.
void make_image(Ptr<SaveImage> image, SaveMode mode) {
    const u32 current = match_settings->player;
    const auto player = [&](u32 i) { return FIELD(image, players) + i; };
    if (mode == kSavePlayer) {
        sdk_memcpy({image.address}, {game_options.address}, sizeof(GameOptions));
        sdk_memcpy({player(current).address}, {sys_player_current().address}, sizeof(PlayerRecord));
        return;
    }
    sdk_memcpy({image.address}, {current_image.address}, sizeof(SaveImage));
    for (u32 i = 0; mode == kSaveNewPlayer && i < kPlayers; ++i)
        if (i != current) sys_player_record_init(player(i));
}

// --- The file ------------------------------------------------------------------------------------

bool is_same(Bytes a, Bytes b, u32 size) {
    cpu_block(size);
    for (u32 i = 0; i < size; ++i)
        if (a[i] != b[i]) return false;
    return true;
}
bool is_same(Ptr<SaveCopy> a, Ptr<SaveCopy> b) { return is_same({a.address}, {b.address}, sizeof(SaveCopy)); }

// Reads back what it has written, to the place given for that.
s32 write_checked(CpuState& cpu, u32 from, u32 check, s32 offset, s32 size) {
    for (int attempt = 0; attempt < 3; ++attempt) {
        if (const s32 failure = sys_card_transfer(cpu, true, from, offset, size)) return failure;
        if (const s32 failure = sys_card_transfer(cpu, false, check, offset, size)) return failure;
        if (is_same({from}, {check}, u32(size))) return kCardOk;
    }
    return kCardFailed;
}
s32 write_copy(CpuState& cpu, u32 i, Ptr<SaveCopy> from, Ptr<SaveCopy> check) {
    return write_checked(cpu, from.address, check.address, kSaveCopies + s32(i * sizeof(SaveCopy)), sizeof(SaveCopy));
}
s32 write_title(CpuState& cpu, Ptr<SaveFile> file) {
    return write_checked(cpu, file.address, copy_of(file, 1).address, 0, sizeof(SaveTitle));
}

// The whole copy comes to the first place. Copies are written in order: while the first two differ, it is the third.
s32 read_file(CpuState& cpu, Ptr<SaveFile> file) {
    if (const s32 failure = sys_card_transfer(cpu, false, file.address, 0, sizeof(SaveFile))) return failure;
    if (file->title.mark[0] != 'S' || file->title.mark[1] != 'C') return kNoSuchFile;  // it has never been finished
    if (!is_same(copy_of(file, 0), copy_of(file, 1)))
        sdk_memcpy({copy_of(file, 0).address}, {copy_of(file, 2).address}, sizeof(SaveCopy));
    return kCardOk;
}

// What a stopped save has left is mended before the next one begins: that one could spoil the last whole copy.
s32 mend_copies(CpuState& cpu, Ptr<SaveFile> file) {
    const Ptr<SaveCopy> whole = copy_of(file, 0);
    for (const u32 i : {1, 2}) {
        if (is_same(copy_of(file, i), whole)) continue;
        if (const s32 failure = write_copy(cpu, i, whole, copy_of(file, i))) return failure;
    }
    return kCardOk;
}

// A file without a title holds no save: it gets one when the copies are complete.
s32 begin_file(CpuState& cpu, Ptr<SaveFile> file) {
    sdk_bzero({file.address}, sizeof(SaveTitle));
    return write_title(cpu, file);
}

s32 write_save(CpuState& cpu, Ptr<SaveFile> file, bool is_new, SaveMode mode) {
    s32 result = is_new ? kNoSuchFile : read_file(cpu, file);
    if (result == kNoSuchFile) {
        if (mode == kSavePlayer) mode = kSaveNewPlayer;
        result = begin_file(cpu, file);
    } else if (result == kCardOk) {
        result = mend_copies(cpu, file);
    }
    if (result != kCardOk) return result;

    make_image({copy_of(file, 0).address}, mode);
    for (u32 i = 0; i < 3; ++i)
        if (const s32 failure = write_copy(cpu, i, copy_of(file, 0), copy_of(file, 1))) return failure;
    if (mode == kSavePlayer) return kCardOk;
    make_title(file->title);
    return write_title(cpu, file);
}

s32 load_save(CpuState& cpu, Ptr<SaveFile> file) {
    if (const s32 failure = read_file(cpu, file)) return failure;
    sdk_memcpy({current_image.address}, {copy_of(file, 0).address}, sizeof(SaveImage));
    if (match_settings->player != 0) match_settings->flags = 0;
    match_settings->player = 0;
    return kCardOk;
}

}  // namespace

s32 card_finish_request(CpuState& cpu) {
    const StackLocal<Ram<s32>> request(cpu), result(cpu);
    return sdk_mcrd_sync(cpu, 0, request, result) == 1 ? result->get() : kCardFailed;
}

s32 card_check(CpuState& cpu) {
    sdk_mcrd_check_card(cpu, 0);
    return *last_card_check = card_finish_request(cpu);
}

void sys_card_finish(CpuState& cpu) {
    cpu_enter(cpu);
    sdk_mcrd_close(cpu);
    sdk_mcrd_stop(cpu);
}

s32 sys_card_transfer(CpuState& cpu, bool writes, u32 memory, s32 offset, s32 size) {
    cpu_enter(cpu);
    if (const s32 failure = sdk_mcrd_open(cpu, 0, *save_name, writes ? 2 : 1)) return failure;
    if (*is_first_load) sys_show_picture(cpu, kAccessPicture, 1, true);
    if (writes) sdk_mcrd_write_data(cpu, memory, offset, size);
    else sdk_mcrd_read_data(cpu, memory, offset, size);
    const s32 result = card_finish_request(cpu);
    sdk_mcrd_close(cpu);
    return result;
}

s32 sys_card_image_exchange(CpuState& cpu, bool writes, bool is_new_file, SaveMode mode) {
    cpu_enter(cpu);
    card_finish_request(cpu);
    const WorkBuffer buffer(sizeof(SaveFile));
    if (!buffer.address()) return kCardFailed;
    const Ptr<SaveFile> file{buffer.address()};
    return writes ? write_save(cpu, file, is_new_file, mode) : load_save(cpu, file);
}

s32 sys_card_boot_load(CpuState& cpu, bool writes) {
    cpu_enter(cpu);
    sdk_mcrd_start(cpu);
    s32 result = card_check(cpu);
    if (result == kCardOk || result == kNewCard) {
        sys_show_picture(cpu, kCardPicture, 1, true);
        *is_first_load = 1;
        result = sys_card_image_exchange(cpu, writes, false, kSaveEverything);
        *is_first_load = 0;
    }
    sys_card_finish(cpu);
    return result;
}

static const TranslatedFunctions functions(kSys, {
    {0x8003A77C, translated<sys_card_transfer>},
    {0x8003A960, translated<sys_card_finish>},
    {0x8003B1F8, translated<sys_card_boot_load>},
    {0x8003B2DC, translated<sys_card_image_exchange>},
});
