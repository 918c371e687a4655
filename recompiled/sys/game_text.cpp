#include "sys/game_text.h"

#include "sys/files.h"

namespace {

// In it, a line that begins with '#' is a comment, and a backslash takes the next character as it is, "\n" aside.
constexpr s16 kTextFile = 9;

// Makes a string of the line that starts there: its letters without backslashes, then zeros. Gives the start of the
// next one, behind one empty line.
u32 end_line(Text text, u32 start, u32 size) {
    u32 from = start, to = start;
    for (; text[from] != '\n'; ++from) {
        const bool escaped = text[from] == '\\';
        if (escaped && text[++from] == '\n') break;
        text[to++] = escaped && text[from] == 'n' ? u8('\n') : text[from].get();
    }
    if (from + 1 < size && text[from + 1] == '\n') ++from;
    while (to <= from) text[to++] = 0;
    return from + 1;
}

u32 next_string(Text text, u32 at, u32 size) {
    while (at < size && text[at]) ++at;
    while (at < size && !text[at]) ++at;
    return at;
}

}  // namespace

void sys_game_text_load(CpuState& cpu) {
    cpu_enter(cpu);
    const Text text{sys_file_load_start(cpu, kTextFile, kHeapBottom)};
    sys_file_load_wait(cpu);
    u32 size = sys_file_entry_size(kTextFile);
    if (!text) return;
    if (text[size - 1] != '\n') {
        if (*heap_free < 4) return;
        sys_heap_resize_last(text.address, ++size);
        text[size - 1] = '\n';
    }
    cpu_block(2 * size);

    u32 lines = 0;
    for (u32 at = 0; at < size; at = end_line(text, at, size)) lines += text[at] != '#';
    const Ptr<Ram<Text>> table{sys_heap_alloc(lines * sizeof(Text), kHeapBottom, {})};
    if (!table) return;
    *game_text_table = table;

    u32 entry = 0;
    for (u32 at = 0; at < size; at = next_string(text, at, size))
        if (text[at] != '#') table[entry++] = text + at;
    while (entry < lines) table[entry++] = text + (size - 1);  // more empty lines are counted, and have no string
}

static const TranslatedFunctions functions(kSys, {
    {0x80042AC0, translated<sys_game_text_load>},
});
