// Builds the types of map objects that a battle needs, from the disc's numbers and from their models.
#pragma once
#include "battle/map_objects/map_object_type.h"
#include "battle/models/model.h"

// What the disc says of an id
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

// The numbers of an id. Null: this battle does not have it.
Ptr<MapObjectType> game_map_object_type(u16 id);
// Looks up the textures of the rotors.
void game_rotor_textures_find();
// Builds the types that the battle needs.
void game_map_object_types_build(Ptr<MapObjectTable> table);
// Fills a type from the disc's numbers.
void game_map_object_type_read(u16 id, Ptr<MapObjectTypeData> data);

// --- From models -----------------------------------------------------------------------------------
// Finds seats, turret, wheels and boxes of all types in their models.
void game_map_object_types_measure(CpuState&);
