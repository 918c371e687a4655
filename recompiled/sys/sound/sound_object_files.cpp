// The recordings of what objects have to say. There are several for each kind of object and occasion, and a match uses
// one of them. A kind's recordings fill a row of files: the first file of every kind is loaded before any second one,
// so that nobody stays dumb when the sound chip's memory is full.
#include "sdk/random.h"
#include "sys/files.h"
#include "sys/options.h"
#include "sys/sound/sound_banks.h"
#include "sys/sound/sound_levels.h"
#include "sys/sound/sound_objects.h"

#include <algorithm>
#include <vector>

namespace {

constexpr s16 kFile = 11;
struct ObjectSoundFile {
    Ram<u16> first_file[kObjectKinds];
    Ram<u8> recordings[kObjectKinds][kOccasions];  // how many
    ObjectSoundRule rules[kOccasions];
};
static_assert(sizeof(ObjectSoundFile) == 5394);

// A kind of object whose recordings are being loaded
struct Speaker {
    ObjectSoundEntry* entries;
    Bytes recordings;  // how many, for each occasion
    s16 next_file;
    Bytes chosen, end;        // a byte for each recording that is still to come
    u32 occasion, recording;  // the next one
};
using Speakers = std::vector<Speaker>;

// Kinds that find no row keep silent.
Speakers find_speakers(Ptr<ObjectSoundFile> file) {
    const s16 file_offset = game_options->language == 0 ? 13 : 0;
    Speakers speakers;
    for (u32 kind = 0; kind < kObjectKinds; ++kind) {
        Ram<s16>& row = object_sounds->row[kind];
        if (row < 0) continue;
        row = speakers.size() < kSpeakingKinds ? s16(speakers.size()) : -1;
        if (row < 0) continue;
        const Bytes recordings{FIELD(file, recordings).address + kind * kOccasions};
        const s16 first_file = s16(file->first_file[kind] + file_offset);
        speakers.push_back({object_sounds->entries[row], recordings, first_file, {}, {}, 0, 0});
    }
    return speakers;
}

u32 count_recordings(const Speakers& speakers) {
    u32 count = 0;
    for (const Speaker& speaker : speakers)
        for (u32 occasion = 0; occasion < kOccasions; ++occasion) count += speaker.recordings[occasion];
    return count;
}

void choose_recordings(Speaker& speaker, Bytes chosen) {
    speaker.chosen = chosen;
    for (u32 occasion = 0; occasion < kOccasions; ++occasion) {
        const u32 count = speaker.recordings[occasion];
        if (count == 0) continue;
        chosen[(sdk_rand() & 0x3FF) * count >> 10] = level_contents->occasions[occasion];
        chosen = chosen + count;
    }
    speaker.end = chosen;
}

u32 next_occasion(Speaker& speaker) {
    while (speaker.recording == speaker.recordings[speaker.occasion]) {
        ++speaker.occasion;
        speaker.recording = 0;
    }
    ++speaker.recording;
    return speaker.occasion;
}

bool is_finished(const Speaker& speaker) { return speaker.chosen.address >= speaker.end.address; }

void load_next_file(CpuState& cpu, Speaker& speaker) {
    u16 sound = sounds->loaded;
    const u16 count = sys_snd_load_bank_file(cpu, speaker.next_file++, speaker.chosen);
    for (u32 i = 0; i < count && !is_finished(speaker); ++i, speaker.chosen = speaker.chosen + 1) {
        ObjectSoundEntry& entry = speaker.entries[next_occasion(speaker)];
        if (!*speaker.chosen || sound == sounds->loaded) continue;
        entry.sound = sound++;
        entry.is_loaded = 1;
    }
    if (count == 0) speaker.chosen = speaker.end;  // the disc has no more of it
}

void load_recordings(CpuState& cpu, Speakers& speakers) {
    while (!std::ranges::all_of(speakers, is_finished))
        for (Speaker& speaker : speakers) {
            if (is_finished(speaker)) continue;
            load_next_file(cpu, speaker);
            if (sound_memory_is_full()) return;
        }
}

void load_speakers(CpuState& cpu, Ptr<ObjectSoundFile> file) {
    constexpr u32 kRules = offsetof(ObjectSounds, rules), kRulesInFile = offsetof(ObjectSoundFile, rules);
    sdk_memcpy({object_sounds.address + kRules}, {file.address + kRulesInFile}, sizeof file->rules);
    Speakers speakers = find_speakers(file);
    const u32 recordings = count_recordings(speakers);
    Bytes chosen{sys_heap_alloc(recordings, kHeapTop, {})};
    if (!chosen) return;
    sdk_bzero(chosen, s32(recordings));
    for (Speaker& speaker : speakers) {
        choose_recordings(speaker, chosen);
        chosen = speaker.end;
    }
    load_recordings(cpu, speakers);
}

}  // namespace

void sys_sfx_load_object_sounds(CpuState& cpu) {
    cpu_enter(cpu);
    sounds->first_object_sound = sounds->loaded;
    for (auto& row : object_sounds->entries)
        for (ObjectSoundEntry& entry : row) entry.sound = entry.is_loaded = 0;

    sys_heap_mark(kHeapTop);
    const Ptr<ObjectSoundFile> file{sys_file_load_start(cpu, kFile, kHeapTop)};
    sys_file_load_wait(cpu);
    if (file) load_speakers(cpu, file);
    sys_heap_release(kHeapTop);
}

static const TranslatedFunctions functions(kSys, {
    {0x8003EC30, translated<sys_sfx_load_object_sounds>},
});
