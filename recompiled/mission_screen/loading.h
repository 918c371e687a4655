// Loads the mission screen: missions, what its locations look like, texts and sounds.
#pragma once
#include "mission_screen/scene.h"

struct BattleRecord;
struct MapTable;
struct RotMarker;

// The categories of models that the screen has
enum RotModels : u32 { kGroundModel, kLocationModels, kSubModels, kMarkerModels = 4 };

enum RotMissionKind : s32 { kNoMission, kOrdinaryMission, kTrainingMission, kHiddenMission };  // hidden while locked

// A mission that can be chosen
struct RotMission {
    Point place;           // where its marker rests, from the location
    Ram<s16> drop_height;  // how far above that the marker begins
    Ram<u16> yaw;          // of the marker, on top of the location's
    Ram<RotMissionKind> kind;
    Ram<u16> level;          // also the number of its info page
    Ram<s16> unlock_bit;     // in PlayerRecord::unlocked, 0 to 63; below 0: always open
    Ram<s16> variant;        // chooses the marker's model and the picture of the result
    Ram<s16> other_variant;  // read by nobody
    Ram<u32> unused;
    Ram<Ptr<RotMarker>> marker;  // 0 none
};
static_assert(sizeof(RotMission) == 32);

struct RotSubModel {
    Ram<u32> unused[2];
    Ram<u16> model;  // number in model category 2
    Ram<u16> unused2;
};
static_assert(sizeof(RotSubModel) == 12);

// What a location looks like
struct RotModelDef {
    Ram<u16> number;  // of its model, motion, name (level text 36 + number) and colours
    Ram<u16> yaw;     // on top of the location's
    RotSubModel sub_models[5];
    Ram<u16> sub_model_count;  // at most 5
    Ram<u16> unused;
};
static_assert(sizeof(RotModelDef) == 68);

struct RotMissionData {
    Ram<s16> drop_height;  // as in RotMission
    Ram<s16> unlock_bit;   // as in RotMission
    Ram<u16> level;        // also gives the variant
    Ram<u16> unused[5];
    Ram<u16> yaw;  // as in RotMission
    Ram<u16> unused2;
    Ram<s16> kind;      // as in RotMission
    ShortVector place;  // as in RotMission
    Ram<u32> unused3;
};
static_assert(sizeof(RotMissionData) == 32);

struct RotMissionFile {
    Ram<u16> unused;
    Ram<u16> count;              // six for each location
    RotMissionData missions[1];  // as many as count says
};

// Its sub-models follow
struct RotModelDefData {
    Ram<u16> number;           // as in RotModelDef
    Ram<u16> yaw;              // as in RotModelDef
    Ram<u16> sub_model_count;  // at most 5
    Ram<u16> unused;
};
static_assert(sizeof(RotModelDefData) == 8);

struct RotModelDefFile {
    Ram<u16> unused, count;
};

struct RotViewFile {
    Ram<u32> unused;
    RotCamera views[2];  // for locations 0 to 6, and for 7
};
static_assert(sizeof(RotViewFile) == 36);

// Texts of a file, by number. Null: it has none
struct RotTexts {
    Ptr<Ram<Text>> first;
    u32 room;
    Text operator[](u32 number) const { return number < room ? first[number].get() : Text{}; }
};

inline constexpr Ptr<Ram<u32>> location_model_count{0x800CCE60};  // models in file 755; read by nobody
inline constexpr Ptr<Ram<u32>> model_def_count{0x800CCE64};
inline constexpr Ptr<Ram<Ptr<MapTable>>> rot_map_table{0x800CD5A4};  // without custom levels
// 0 not won, 1 won, 2 mastered, others by the last mission's caption - 32
inline constexpr RotTexts result_texts{{0x800CD5FC}, 32};
inline constexpr RotTexts level_texts{{0x800CD680}, 45};             // by level; from 36 on also names of locations
inline constexpr Ptr<Ram<Text>> level_text_block{0x800CD734};        // in the heap: where the texts of level_texts lie
inline constexpr RotTexts note_texts{{0x800CD73C}, 42};              // notes on the last mission
inline constexpr RotTexts lesson_texts{{0x800CD824}, 25};            // 1 locked, 2 on lessons, 12 also a notice
inline constexpr Ptr<Ram<Text>> lesson_text_block{0x800CD89C};       // in the heap
inline constexpr Ptr<Ram<Text>> result_text_block{0x800CD8A0};       // in the heap
inline constexpr Ptr<Ram<Text>> note_text_block{0x800CD8A4};         // in the heap
inline constexpr Ptr<Ram<Ptr<RotModelDef>>> model_defs{0x800CD8B4};  // in the heap
inline constexpr Ptr<Ram<u16>> marker_model_count{0x800CD8E4};       // models in file 756
inline constexpr Ptr<Ram<Ptr<RotMission>>> missions{0x800CD8E8};     // in the heap
inline constexpr Ptr<Ram<u16>> mission_count{0x800CD8EC};            // 48
inline constexpr RotTexts panel_texts{{0x800CD8F8}, 54};             // captions of the mission panel
inline constexpr Ptr<Ram<Text>> panel_text_block{0x800CD9D0};        // in the heap

// Loads the models of locations and markers.
void rot_models_load(CpuState&);
// Loads the screen's sounds.
void rot_sound_bank_load(CpuState&);
// Loads camera places, missions, looks of locations, and the table of battles.
void rot_scene_data_load(CpuState&);
// A level's first battle of this type. Null: there is none.
Ptr<BattleRecord> rot_find_battle_record(u32 level, u8 type);
// Loads the five sets of texts.
void rot_texts_load(CpuState&);
// Finds the texts in one; gives how many, at most as there is room for.
u32 rot_text_split(Text text, Ptr<Ram<Text>> pieces, u32 room);
// Makes the looks of all locations.
void rot_model_defs_build(Ptr<RotModelDefFile> data);
// Makes all missions.
void rot_missions_build(Ptr<RotMissionFile> data);

// --- Its own data ----------------------------------------------------------------------------------
// [27] by level - 4, code addresses in rot_missions_build: the six different ones, in rising order, mean variants 2 to
// 6 and 0
inline constexpr Ptr<Ram<u32>> mission_variant_cases{0x800C1E60};
// [6] which location model each of the six motions belongs to
inline constexpr Ptr<Ram<u32>> motion_owners{0x800CCE68};
