// Numbers of a kind of map object: seats, turret, speeds, weapons.
#pragma once
#include "sdk/drawing/geometry.h"

struct LevelEntry;
struct TextureRef;

// Where a seat may not turn to
struct SeatArc {
    Ram<s16> start;  // of the closed arc; equal to end: none
    Ram<s16> end;    // upward from start
    Ram<s16> rest;   // heading that the seat goes back to
};
static_assert(sizeof(SeatArc) == 6);

// How fast an angle may change in flight
struct SteeringRate {
    Ram<s16> limit;         // of the turn a frame
    Ram<s16> acceleration;  // change of the turn in a frame
};
static_assert(sizeof(SteeringRate) == 4);

enum MapObjectPointSide : u16 {
    kPointIsLeft = 0x1,  // of MapObjectType::points
    kPointIsRight = 0x2,
    kPointIsFront = 0x4,
    kPointIsBack = 0x8,
};
// Numbers of a kind of map object, built when the match starts
struct MapObjectType {
    Point points[6];         // contact points, relative to it; rest: its sides
    Point seat_points[9];    // by seat, relative to it
    Ram<s16> unread_number;  // 0
    Ram<u16> point_count;    // 0, 2 or 5
    Ram<u16> seats;          // how many
    Ram<u16> unused;
    Ram<u32> weapon_turns[2];  // with the turret
    Ram<s16> operator_seat;    // 0 or 1
    Ram<s16> turn_radius;      // at any speed; 0 none
    Ram<u16> box[3];           // edges along x, y, z
    Ram<u16> unused2;
    Ram<u16> turret_box[3];  // edges along x, y, z
    Ram<u16> unused3;
    Point centre;             // of box; rest is not written
    Point turret_centre;      // of turret_box
    Ram<s16> unread_number2;  // 500
    Ram<u16> unused4;
    Ram<s16> unread_number3;      // 6000 for kinds 5 and 7, else 3000
    Ram<s16> unread_number4;      // set for kind 6 only
    Ram<s16> track_nodes[2];      // of a tank; -1 none
    Ram<s16> wheel_nodes[4];      // steered wheels, or the landing gear; -1 none
    Ram<s16> turret_node;         // -1: it has no turning seats
    Ram<s16> other_steered_node;  // of a bike; -1 none
    Ram<u16> track_uvs[2];        // texel offsets that the tracks start from
    SeatArc arcs[9];              // by seat
    Ram<u16> turret_turn;         // a frame; also how exactly the gunner aims
    Ram<s16> engine_sound;        // number for sys_sfx_play_map_object; -1 none
    Point pivot;                  // of the turret, relative to it
    Ram<u16> unused5[8];
    ShortVector rotor;    // its centre; ids 8, 10, 74 and 76
    Ram<s16> rotor_lies;  // turns about y, else about z
    Ram<u16> unused6[3];
    Ram<s32> kind;               // 1 to 12
    Ram<s32> number;             // 0 to 83, its own
    Ram<u32> can_hide;           // its camouflage grows and covers the driver
    Ram<Ptr<LevelEntry>> entry;  // of category 1 with its id; 0 none
    Ram<s16> top_speed;          // world units a frame
    Ram<s16> reverse_speed;      // likewise
    Ram<s16> reverse_thrust;     // a frame
    Ram<s16> thrust;             // a frame, forward
    Ram<s16> steering_step;      // a frame: cars' wheels, tanks' heading, turrets' aim
    Ram<s16> brake;
    Ram<u16> steering_return;       // toward straight, a frame
    Ram<u16> unread_number5;        // read by nobody
    Ram<s16> steering_limit;        // largest angle of the wheels
    Ram<u16> strength;              // of a new map object
    Ram<u16> unread_number6;        // read by nobody
    Ram<s16> coasting_loss;         // of speed, a frame
    Ram<s16> drag;                  // in the air
    Ram<s16> track_steering;        // tanks: share of the thrust that turns them; not written without thrust
    Ram<s16> bank;                  // aircraft: in a turn
    Ram<s16> hard_bank;             // planes: in a turn while the driver aims
    Ram<s16> turn_gain;             // aircraft: how fast a bank turns them
    Ram<s16> dive_angle;            // pitch that it flies up and down with
    Ram<s16> ceiling;               // highest flight: y is minus this
    Ram<s16> climb;                 // upward acceleration
    SteeringRate bank_rate;         // into a turn
    SteeringRate level_bank_rate;   // out of it
    SteeringRate pitch_rate;        // up or down
    SteeringRate level_pitch_rate;  // back to level
    Ram<s16> turn_limit;            // largest turn of kinds that turn on the spot
    Ram<s16> turn_step;             // of kinds that turn on the spot, a frame
    Ram<s16> turn_return;           // the same without steering
    Ram<s16> weapons[2];            // weapon types that it carries; -1 none
    Ram<s16> other_weapon;          // type that the level loads for it; -1 none
    Ram<u16> unread_number7;        // read by nobody
    Ram<u16> unused7;
    Ram<u32> is_loaded;          // 1 when its model is there
    Ram<u16> hit_strength;       // damage of its explosion
    Ram<u16> blast_radius;       // of its explosion
    Ram<u16> cargo_capacity;     // blocks that it can tow
    Ram<u16> insulation;         // share of its temperature kept each frame, 4096 all
    Ram<u16> burning_point;      // temperature from which it burns on
    Ram<s16> engine_pitches[2];  // standing and at top speed
    Ram<s16> engine_volumes[2];  // standing and at top speed
    Ram<u16> unused8;
};
static_assert(sizeof(MapObjectType) == 408);

inline constexpr Ptr<TextureRef> blurred_rotor{0x80117F1C};  // texture of a fast rotor
inline constexpr Ptr<TextureRef> rotor{0x80117F24};          // texture of a slow one
// [84] by id; 0: the match does not have it
inline constexpr Ptr<Ram<Ptr<MapObjectType>>> map_object_types{0x80117F2C};
