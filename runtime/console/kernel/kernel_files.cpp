// The kernel's files, which all lie on the memory cards, and its calls for a card's single frames.
//
// The console is told how an operation went by events, some time after the call has returned.
#include "console/cards/cards.h"
#include "console/kernel/kernel_parts.h"
#include "host/log.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <optional>

namespace {

constexpr u32 kError = 0xFFFFFFFF;
constexpr u32 kConsoleOutput = 1;
constexpr u32 kFirstFile = 2, kFiles = 16;
constexpr u32 kFramesInBlock = kCardBlockSize / kCardFrameSize;

enum OpenFlags : u32 { kCreate = 0x200, kAsynchronous = 0x8000 };  // and the size in blocks from bit 16
enum EventSpec : u32 { kDone = 4, kFailed = 0x100 };

struct OpenFile {
    bool in_use;
    u32 card, first_block, position, size, flags;
};

// What the game gets about a file that it searches for.
struct DirectoryEntry {
    char name[20];
    u32 attributes, size, unused, first_block, unused2;
};
static_assert(sizeof(DirectoryEntry) == 40);

struct {
    OpenFile files[kFiles];
    struct {
        std::string pattern;
        u32 card, next_block;
    } search;
} state;

void queue_card_events(bool done) {
    for (const u32 event_class : {0xF4000001u, 0xF0000011u}) kernel_queue_event(event_class, done ? kDone : kFailed);
}

// --- Names ---------------------------------------------------------------------------------------

struct CardPath {
    u32 card;
    std::string name;
};

// "bu00:NAME" is on the first card, "bu10:NAME" on the second.
std::optional<CardPath> card_path(u32 text) {
    const std::string path = kernel_text(text);
    if (path.size() <= 4 || std::tolower(u8(path[0])) != 'b' || std::tolower(u8(path[1])) != 'u') return {};
    if (path[2] != '0' && path[2] != '1') return {};
    const std::size_t colon = path.find(':');
    return CardPath{u32(path[2] - '0'), colon == std::string::npos ? "" : path.substr(colon + 1)};
}

bool same_letter(char a, char b) { return std::tolower(u8(a)) == std::tolower(u8(b)); }
bool same_name(const std::string& a, const std::string& b) { return std::ranges::equal(a, b, same_letter); }

bool name_matches(const std::string& name, const std::string& pattern) {
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '*') return true;
        if (i == name.size() || (pattern[i] != '?' && !same_letter(pattern[i], name[i]))) return false;
    }
    return name.size() == pattern.size();
}

// --- The directory: frame n describes block n ----------------------------------------------------

CardDirectoryFrame read_entry(u32 card, u32 block) {
    u8 bytes[kCardFrameSize] = {};
    card_read_frame(card, block, bytes);
    return std::bit_cast<CardDirectoryFrame>(bytes);
}

void write_entry(u32 card, u32 block, const CardDirectoryFrame& entry) {
    auto bytes = std::bit_cast<std::array<u8, kCardFrameSize>>(entry);
    card_frame_checksum(bytes.data());
    card_write_frame(card, block, bytes.data());
}

std::string name_of(const CardDirectoryFrame& entry) { return {entry.name, strnlen(entry.name, sizeof entry.name)}; }
void set_name(CardDirectoryFrame& entry, const std::string& name) {
    std::ranges::fill(entry.name, 0);
    std::ranges::copy(name.substr(0, sizeof entry.name), entry.name);
}

bool is_free(const CardDirectoryFrame& entry) {
    return entry.state == 0 || (entry.state >= 0xA0 && entry.state <= 0xA3);
}

// The first block of the next file that fits, from `block` on; 0: none.
template <class Fits>
u32 find_file(u32 card, u32 block, Fits fits) {
    for (; block < kCardBlocks; ++block) {
        const CardDirectoryFrame entry = read_entry(card, block);
        if (entry.state == CardDirectoryFrame::first && fits(name_of(entry))) return block;
    }
    return 0;
}
u32 find_name(const CardPath& path) {
    return find_file(path.card, 1, [&](const std::string& name) { return same_name(name, path.name); });
}

// 0 at the chain's end, and where it leads to no block.
u32 next_block(u32 card, u32 block) {
    const u32 next = read_entry(card, block).next + 1u;
    return next < kCardBlocks ? next : 0;
}

// Returns the file's first block; 0: there are too few.
u32 create_file(const CardPath& path, u32 size_in_blocks) {
    std::vector<u32> blocks;
    for (u32 block = 1; block < kCardBlocks && blocks.size() < size_in_blocks; ++block)
        if (is_free(read_entry(path.card, block))) blocks.push_back(block);
    if (blocks.size() < size_in_blocks) return 0;

    for (std::size_t i = 0; i < blocks.size(); ++i) {
        const bool is_last = i + 1 == blocks.size();
        CardDirectoryFrame entry{.state = is_last ? CardDirectoryFrame::last : CardDirectoryFrame::middle};
        if (!is_last) entry.next = u16(blocks[i + 1] - 1);
        if (i == 0) {
            entry.state = CardDirectoryFrame::first;
            entry.size = size_in_blocks * kCardBlockSize;
            set_name(entry, path.name);
        }
        write_entry(path.card, blocks[i], entry);
    }
    log_printf("memcard: created %s (%u blocks) in slot %u\n", path.name.c_str(), size_in_blocks, path.card + 1);
    return blocks[0];
}

// --- Files ---------------------------------------------------------------------------------------

OpenFile* file_of(u32 descriptor) {
    return descriptor < kFiles && state.files[descriptor].in_use ? &state.files[descriptor] : nullptr;
}

u32 open(u32 name, u32 flags) {
    const auto path = card_path(name);
    OpenFile* const file = std::ranges::find(state.files + kFirstFile, std::end(state.files), false, &OpenFile::in_use);
    if (!path || !card_present(path->card) || file == std::end(state.files)) return kError;
    u32 block = find_name(*path);
    if (flags & kCreate) block = block ? 0 : create_file(*path, std::max(flags >> 16, 1u));
    if (!block) return kError;
    const u32 size = std::min(read_entry(path->card, block).size, kCardSize - kCardBlockSize);
    *file = {true, path->card, block, 0, size, flags};
    return u32(file - state.files);
}

u32 close(u32 descriptor) {
    if (descriptor < kFiles) state.files[descriptor] = {};
    return descriptor;
}

u32 seek(u32 descriptor, u32 offset, u32 origin) {
    OpenFile* const file = file_of(descriptor);
    if (!file) return kError;
    if (origin == 0) file->position = offset;
    if (origin == 1) file->position += offset;
    return file->position;
}

// The card's frame at the file's position.
std::optional<u32> current_frame(const OpenFile& file) {
    if (file.position >= file.size) return {};
    u32 block = file.first_block;
    for (u32 i = file.position / kCardBlockSize; i && block; --i) block = next_block(file.card, block);
    if (!block) return {};
    return block * kFramesInBlock + file.position / kCardFrameSize % kFramesInBlock;
}

void card_to_memory(u32 card, u32 frame, u32 to) {
    u8 bytes[kCardFrameSize];
    if (card_read_frame(card, frame, bytes)) kernel_write(to, bytes);
}
bool memory_to_card(u32 card, u32 frame, u32 from) {
    return card_write_frame(card, frame, kernel_read(from, kCardFrameSize).data());
}

// Whole frames only.
template <class Move>
u32 transfer(u32 descriptor, u32 address, u32 size, Move move) {
    OpenFile* const file = file_of(descriptor);
    if (!file) return kError;
    u32 moved = 0;
    for (; size - moved >= kCardFrameSize; moved += kCardFrameSize, file->position += kCardFrameSize) {
        const auto frame = current_frame(*file);
        if (!frame) break;
        move(file->card, *frame, address + moved);
    }
    queue_card_events(true);
    return file->flags & kAsynchronous ? 0 : moved;
}

u32 read(u32 descriptor, u32 to, u32 size) { return transfer(descriptor, to, size, card_to_memory); }
u32 write(u32 descriptor, u32 from, u32 size) {
    if (descriptor != kConsoleOutput) return transfer(descriptor, from, size, memory_to_card);
    kernel_print_block(from, size);
    return size;
}

// --- The card's list of files --------------------------------------------------------------------

u32 next_file(u32 to) {
    auto& search = state.search;
    const auto fits = [&](const std::string& name) { return name_matches(name, search.pattern); };
    const u32 block = find_file(search.card, search.next_block, fits);
    if (!block) return 0;
    search.next_block = block + 1;
    const CardDirectoryFrame found = read_entry(search.card, block);
    DirectoryEntry entry{{}, 0x50, found.size, 0, block, 0};
    std::ranges::copy(found.name, entry.name);
    kernel_write(to, std::bit_cast<std::array<u8, sizeof entry>>(entry));
    return to;
}

u32 first_file(u32 pattern, u32 to) {
    const auto path = card_path(pattern);
    if (!path || !card_present(path->card)) return 0;
    state.search = {path->name.empty() ? "*" : path->name, path->card, 1};
    return next_file(to);
}

bool rename(u32 from, u32 to) {
    const auto old_path = card_path(from), new_path = card_path(to);
    if (!old_path || !new_path || old_path->card != new_path->card) return false;
    const u32 block = find_name(*old_path);
    if (!block || find_name(*new_path)) return false;
    CardDirectoryFrame entry = read_entry(old_path->card, block);
    set_name(entry, new_path->name);
    write_entry(old_path->card, block, entry);
    return true;
}

bool remove(u32 name) {
    const auto path = card_path(name);
    u32 block = path ? find_name(*path) : 0;
    if (!block) return false;
    for (u32 next; block; block = next) {
        next = next_block(path->card, block);
        CardDirectoryFrame entry = read_entry(path->card, block);
        if (is_free(entry)) break;  // the chain leads in a circle
        entry.state = (entry.state & 0x0F) | 0xA0;
        write_entry(path->card, block, entry);
    }
    return true;
}

bool format(u32 name) {
    const auto path = card_path(name);
    if (!path || !card_present(path->card)) return false;
    for (u32 block = 1; block < kCardBlocks; ++block) write_entry(path->card, block, {});
    return true;
}

// --- Single frames. A port is 0x00 or 0x10 -------------------------------------------------------

u32 card_of(u32 port) { return port >> 4 & 1; }

u32 write_frame(u32 port, u32 frame, u32 from) {
    queue_card_events(memory_to_card(card_of(port), frame, from));
    return 1;
}

u32 read_frame(u32 port, u32 frame, u32 to) {
    u8 bytes[kCardFrameSize];
    const bool done = card_read_frame(card_of(port), frame, bytes);
    if (done) kernel_write(to, bytes);
    queue_card_events(done);
    return 1;
}

u32 look_at_card(u32 port) {
    queue_card_events(card_present(card_of(port)));
    return 1;
}

u32 switch_card_calls() { return 1; }  // they always work

const KernelFunctions calls({
    {0xA00, translated<open>},
    {0xA03, translated<write>},
    {0xA04, translated<close>},
    {0xAAB, translated<look_at_card>},
    {0xAAC, translated<look_at_card>},
    {0xB32, translated<open>},
    {0xB33, translated<seek>},
    {0xB34, translated<read>},
    {0xB35, translated<write>},
    {0xB36, translated<close>},
    {0xB41, translated<format>},
    {0xB42, translated<first_file>},
    {0xB43, translated<next_file>},
    {0xB44, translated<rename>},
    {0xB45, translated<remove>},
    {0xB4A, translated<switch_card_calls>},
    {0xB4B, translated<switch_card_calls>},
    {0xB4C, translated<switch_card_calls>},
    {0xB4E, translated<write_frame>},
    {0xB4F, translated<read_frame>},
});

}  // namespace

void kernel_files_reset() { state = {}; }
