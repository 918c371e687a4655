// Builds the types of map objects that a battle needs, from the disc's numbers and from their models.
#pragma once
#include "eng/models/model.h"
#include "game/map_objects/map_object_type.h"

// Box around parts of a model
struct MapObjectBox {
    Point low;   // smallest x, y, z
    Point high;  // largest x, y, z
};
static_assert(sizeof(MapObjectBox) == 16);

// The same as the disc has them
struct MapObjectTypeData {
    Ram<s32> kind;    // 1 to 12
    Ram<s16> weapon;  // as in MapObjectType, like all below
    Ram<u16> unused;
    Ram<s16> second_weapon;  // low half of a word
    Ram<u16> unused2;
    Ram<s16> other_weapon;  // low half of a word
    Ram<u16> unused3;
    Ram<u32> top_speed;        // 64ths
    Ram<u32> reverse_speed;    // 64ths
    Ram<u32> reverse_thrust;   // 64ths
    Ram<u32> thrust;           // 64ths
    Ram<u32> steering_step;    // 4096ths
    Ram<u32> brake;            // 64ths, negative
    Ram<u32> steering_return;  // 4096ths
    Ram<u32> unread_number5;   // 4096ths
    Ram<u32> unused4;
    Ram<u16> steering_limit, unused5, strength, unused6[3];
    Ram<u16> unread_number6;  // read by nobody
    Ram<u16> unused7[3];
    Ram<u32> coasting_loss;  // 64ths
    Ram<u32> unused8;
    Ram<u32> turn_step;   // 64ths
    Ram<u32> turn_limit;  // 4096ths
    Ram<u16> climb, unused9, drag, unused10;
    Ram<u32> bank;  // low half
    Ram<u16> dive_angle, unused11, yaw_gain, unused12;
    Ram<u32> hard_bank;  // factor of bank, 4096ths
    Ram<u16> ceiling, unused13;
    Ram<u32> rate_limits[4];     // 4096ths: bank, pitch, level bank, level pitch
    Ram<u16> bank_acceleration;  // of bank_rate
    Ram<u16> unused14;
    Ram<u16> level_bank_acceleration;  // of level_bank_rate
    Ram<u16> unused15;
    Ram<u16> pitch_acceleration;  // of pitch_rate
    Ram<u16> unused16;
    Ram<u16> level_pitch_acceleration;  // of level_pitch_rate
    Ram<u16> unused17;
    Ram<u32> can_hide;
    Ram<u16> insulation, unused18;
    Ram<u16> unread_number7;  // read by nobody
    Ram<u16> unused19, hit_strength, unused20, blast_radius, unused21, cargo_capacity, unused22, burning_point,
        unused23;
};
static_assert(sizeof(MapObjectTypeData) == 176);

// All kinds of map objects on the disc
struct MapObjectTable {
    Ram<u32> unread;              // read by nobody
    MapObjectTypeData types[84];  // by id
};
static_assert(sizeof(MapObjectTable) == 14788);

inline constexpr Ptr<Ram<u16>> map_object_type_count{0x801173A8};                   // records in the heap
inline constexpr Ptr<Ram<Ptr<MapObjectType>>> map_object_type_records{0x80118080};  // first record in the heap

// The numbers of an id. Null: this battle does not have it.
constexpr GameRoutine<Ptr<MapObjectType>(u16 id)> game_mapobj_by_id{0x800F38C4};
// Looks up the textures of the rotors.
constexpr GameRoutine<void()> game_mapobj_textures_setup{0x800F43DC};
// Builds the types that the battle needs.
constexpr GameRoutine<void(Ptr<MapObjectTable> table)> game_mapobj_match_start_b{0x800F46B0};
// Fills a type from the disc's numbers.
constexpr GameRoutine<void(u16 id, Ptr<MapObjectTypeData> data)> game_mapobj_type_fill{0x800F49C4};
// Chooses a type's engine sound.
constexpr GameRoutine<void(Ptr<MapObjectType> type)> game_mapobj_type_engine_sound{0x800F4EE8};

// --- From models -----------------------------------------------------------------------------------
// Finds seats, turret, wheels and boxes of all types in their models.
constexpr GameRoutine<void(CpuState&)> game_mapobj_match_start{0x800F38E4};
// Makes a box large enough for a model part.
constexpr GameRoutine<void(Ptr<Point> low, Ptr<Point> high, Ptr<ModelNode> node)> game_mapobj_box_extend{0x800F4468};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Point> empty_box_low{0x800C41E0};
inline constexpr Ptr<Point> empty_box_high{0x800C41E8};
inline constexpr Text operator_in_front_name{0x800C41F0};  // model part, 8 characters compared: seat 0 works the weapon
inline constexpr Text operator_behind_name{0x800C41FC};    // 8 characters compared: seat 1 works the weapon
inline constexpr Text seat_name{0x800C4208};               // 4 characters compared, a number from the sixth on, 1 to 9
inline constexpr Text track_name{0x800C4210};           // 5 characters compared, a number from the seventh on, 1 or 2
inline constexpr Text wheel_name{0x800C4218};           // 5 characters compared, a number from the seventh on, 1 to 4
inline constexpr Text turret_name{0x800C4220};          // 6 characters compared
inline constexpr Text other_turret_name{0x800C4228};    // 6 characters compared
inline constexpr Text turret_name_81{0x800C4230};       // 4 characters compared, for id 81 only
inline constexpr Text other_steered_name{0x800C4238};   // 7 characters compared
inline constexpr Text on_turret_name{0x800C4240};       // 6 characters compared: moves with the turret
inline constexpr Text also_on_turret_name{0x800C4248};  // 6 characters compared: moves with it for some ids
inline constexpr Ptr<Ram<u32>> on_turret_cases{0x800C4250};     // [69] by id - 13
inline constexpr Ptr<Ram<u32>> outline_cases{0x800C4368};       // [84] by id
inline constexpr Text rotor_name{0x800C44B8};                   // name of a texture
inline constexpr Text blurred_rotor_name{0x800C44C0};           // name of a texture
inline constexpr Ptr<Ram<u32>> seat_arc_cases{0x800C44C8};      // [75] by id - 6
inline constexpr Ptr<Ram<u32>> engine_sound_cases{0x800C45F8};  // [12] by kind - 1
