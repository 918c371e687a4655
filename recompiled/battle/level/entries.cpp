#include "battle/level/entries.h"

#include "battle/blocks/contents.h"
#include "battle/hud/messages.h"
#include "battle/level/map.h"
#include "battle/level/tables.h"
#include "battle/map_objects/types.h"
#include "battle/units/unit_type.h"
#include "sys/files.h"
#include "sys/match_settings.h"

void eng_level_entries_create(Ptr<LevelEntryList> list) {
    u32 count = list->count;
    *level_entries = level_table<LevelEntry>(count, "entries");
    *level_entry_count = count;
    for (u32 i = 0; i < count; ++i) {
        const Ptr<LevelEntrySource> source = FIELD(list, entries) + i;
        const Ptr<LevelEntry> entry = *level_entries + i;
        entry->number = i;
        entry->category = source->category;
        entry->value = source->category == kEntryCrate && source->value == 2 ? 0 : source->value;
        entry->sprite = source->sprite;
        entry->icon = 0;
        entry->name = {};
        entry->is_announced = 0;
    }
}

Ptr<LevelEntry> eng_level_entry(u16 number) { return *level_entries + number; }

Ptr<LevelEntry> eng_level_entry_find(s32 category, s32 value) {
    for (u32 i = *level_entry_count; i-- > 0;) {
        const Ptr<LevelEntry> entry = *level_entries + i;
        if (entry->category == category && entry->value == value) return entry;
    }
    return {};
}

// --- Icons -----------------------------------------------------------------------------------------

void eng_level_entries_load_crate_icons() {
    constexpr s32 kFirstIcon = 9;
    for (u32 i = 0; i < *level_entry_count; ++i) {
        const Ptr<LevelEntry> entry = *level_entries + i;
        if (entry->category != kEntryCrate) continue;
        entry->icon = u16(entry->sprite + kFirstIcon);
        if (entry->sprite == -1) entry->sprite = 0;
    }
}

void eng_level_entries_share_icons() {
    for (u32 slot = 0; slot < kLevelSlots; ++slot) {
        const Ptr<LevelEntry> unit = level_slots[slot];
        if (slot == 3 || slot == 4 || !unit || unit->category != kEntryUnit) continue;
        const Ptr<UnitType> kind = unit_types[u32(unit->value)];
        if (!kind || kind->icon_kind == -1) continue;
        for (u32 i = 0; i < *level_entry_count; ++i) {
            const Ptr<LevelEntry> entry = *level_entries + i;
            if (entry->value != kind->icon_kind) continue;
            entry->sprite = unit->sprite;
            entry->icon = unit->icon;
        }
    }
}

// --- Names -----------------------------------------------------------------------------------------

namespace {

constexpr u32 kNameSize = 32;
constexpr s16 kNamesFile = 10;

// The file's lines end with CR LF. They become texts that end with a line feed.
void split_lines(CpuState& cpu, Text text, Text end) {
    for (; text != end; text = text + 1) {
        cpu_turn(cpu);
        if (*text != '\r') continue;
        *text = '\n';
        if (text + 1 != end) text[1] = 0;
    }
}
Text behind(Text text, Text end) {
    while (text != end && *text != 0) text = text + 1;
    return text == end ? end : text + 1;
}
void copy_name(Text name, Text text, Text end) {
    for (u32 i = 0; i < kNameSize; ++i) {
        const bool is_part = i + 1 < kNameSize && text != end && *text != 0;
        name[i] = is_part ? +*text : 0;
        if (!is_part) return;
        text = text + 1;
    }
}

bool can_appear(Ptr<LevelEntry> entry) {
    if (entry->category == kEntryCrate || game_slot_find(entry->category, entry->value) != -1) return true;
    return entry->category == kEntryMapObject && game_map_object_type(u16(entry->value));
}

}  // namespace

void eng_level_entries_load_names(CpuState& cpu) {
    cpu_enter(cpu);
    if (!match_settings->is_mission) return;
    u32 size = (*map_object_spawn_count + 36) * 4 * kNameSize;
    Text name = level_table<Ram<u8>>(size, "bytes of names");
    const Text last_name = name + size;
    sys_heap_mark(kHeapTop);
    Text text{sys_file_load_start(cpu, kNamesFile, kHeapTop)};
    sys_file_load_wait(cpu);
    const Text end = text + (text ? sys_file_entry_size(kNamesFile) : 0);
    split_lines(cpu, text, end);
    for (u32 i = 0; i < *level_entry_count; ++i) {
        text = behind(text, end);  // the first line belongs to no entry
        if (text == end || name == last_name) break;
        const Ptr<LevelEntry> entry = *level_entries + i;
        if (!can_appear(entry)) continue;
        copy_name(name, text, end);
        entry->name = name;
        name = name + kNameSize;
    }
    sys_heap_release(kHeapTop);
}

void eng_level_entry_announce(Ptr<LevelEntry> entry, bool is_urgent) {
    if (!match_settings->is_mission || match_settings->is_tutorial) return;
    if (entry->is_announced && entry->category != kEntryCrate) return;
    if (entry->number == kFirstRandomCrate || entry->number == kSecondRandomCrate) return;
    entry->is_announced = 1;
    if (is_urgent) message_show(entry->name);
    else *next_message = entry->name;
}

static const TranslatedFunctions functions(kEng, {
    {0x80071AB8, translated<eng_level_entries_create>},
    {0x80071B70, translated<eng_level_entry>},
    {0x80071B90, translated<eng_level_entries_load_crate_icons>},
    {0x80071C74, translated<eng_level_entries_share_icons>},
    {0x80071DBC, translated<eng_level_entries_load_names>},
    {0x80071F5C, translated<eng_level_entry_announce>},
    {0x80071FF8, translated<eng_level_entry_find>},
});
