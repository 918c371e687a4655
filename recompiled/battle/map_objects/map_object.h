// Map objects: what stands on the map to be ridden, worked or loaded. Vehicles and turrets derive from them.
#pragma once
#include "battle/objects/world_object.h"

struct Actor;
struct Block;
struct IndexPool;
struct MapObjectType;
struct VoiceSlot;
struct Weapon;

enum MapObjectState : u16 {
    kMapObjectIsEngaged = 0x1,    // operator_unit works it
    kMapObjectIsDying = 0x2,      // explodes when dying_time is over
    kMapObjectIsWrecked = 0x4,    // has exploded; takes no riders
    kMapObjectTakesOff = 0x10,    // helicopters: rise straight up
    kMapObjectHasStalled = 0x20,  // planes: too slow to fly
    kMapObjectIsOnGround = 0x40,  // vehicles: a point touches the ground
};
// Map objects that have rules of their own, by their number
enum MapObjectId : s32 {
    kEscortId = 8,
    kGlazedId = 10,
    kTrampolineId = 73,  // throws up what lands on it
    kBomberId = 74,
    kDrifterId = 76,
    kBuilderTurretId = 79,
    kPullingTankId = 80,  // this and the next have a weapon of their own beside those of their type
    kGiantWalkerId = 81,
    kDomeId = 82,
    kBuilderWalkerId = 83  // comes when the base builder has gone
};
constexpr MapObjectId kWithRotor[] = {kEscortId, kGlazedId, kBomberId, kDrifterId};
constexpr u32 kMostMapObjects = 18;
constexpr u16 kDyingTime = 90;  // frames that it burns until it explodes

enum MapObjectStrike : u32 { kMapObjectIsPeaceful, kMapObjectExplodes, kMapObjectRams };
enum MapObjectKind : s32 {
    kKindTank = 1,
    kKindCar = 2,
    kKindBike = 3,
    kKindWalker = 4,
    kKindHovercraft = 5,
    kKindPlane = 6,
    kKindFloater = 7,
    kKindGunTurret = 8,
    kKindHelicopter = 9,
    kKindHelicopter2 = 10,
    kKindGiantWalker = 11,
    kKindNone = 12
};
// What stands on the map to be ridden, worked or loaded. Its classes follow
struct MapObject : HoldingObject {
    Point push;             // cleared with the velocity
    Point seat_points[9];   // in the world
    Point centre;           // of its box, in the world; towed blocks follow it
    Point shake;            // added to the place where it is drawn
    Ram<s32> type_number;   // 0 to 83: its MapObjectType and its model
    Ram<s32> kind;          // a MapObjectKind
    Ram<u32> map_edge;      // that aircraft fly over: 1, 2 in x, 3, 4 in z
    Ram<s16> speed_ratio;   // 0 to 4096 of its top speed
    Ram<u16> turn_radius;   // that it needs now; tasks steer by it
    Ram<s16> landing_gear;  // of aircraft: 4096 is out
    Ram<u16> rotor_angle;   // of aircraft
    Ram<u16> rotor_speed;   // of aircraft; blurred from 500 on
    Ram<u16> unused;
    Ram<Ptr<VoiceSlot>> engine_sound;   // 0 none
    Ram<Ptr<VoiceSlot>> turning_sound;  // of a turning seat; 0 none
    Ram<u16> engine_pitch;              // of engine_sound when it began
    Ram<u16> cargo_count;               // blocks that it tows
    Ram<Ptr<Block>> cargo[3];           // the first cargo_count of them
    Ram<u32> unused2[3];
    Ram<u32> last_steep;  // milliseconds; when the ground was too steep for a vehicle
    Ram<u32> unused3;
    Ram<u16> unused4;
    Ram<u16> state;                 // MapObjectState
    Ram<Ptr<MapObjectType>> type;   // numbers of its kind
    Ram<u32> strikes;               // a MapObjectStrike
    Ram<u32> rider_count;           // seats that are taken
    Ram<Ptr<Actor>> driver;         // who sits in seat 0
    Ram<Ptr<Actor>> operator_unit;  // who works its weapon
    Ram<Ptr<Actor>> riders[9];      // by seat
    Ram<s16> seat_headings[9];      // against its own
    Ram<s16> turret_heading;        // that of the operator's seat
    Ram<u16> unused5;
    Point pivot;  // of the turret, in the world
    Ram<u16> unused6;
    Ram<u32> seat_has_aimed;              // little is left to turn toward the target
    Ram<Ptr<Weapon>> mounted_weapons[2];  // its own; 0 none
    Ram<s16> first_weapon_time;           // frames until the second weapon takes over
    Ram<u16> wanted_weapon;               // 1 or 2; 0: by first_weapon_time
    Ram<Ptr<Weapon>> pulling_weapon;      // of ids 80 and 81, beside those; 0 none
    Ram<u16> dying_time;                  // frames that it still burns, from kDyingTime on
    Ram<u16> unused8;
    Ram<u32> seat_returns;     // the operator's seat turns back to its rest
    Ram<u32> last_rest_press;  // frame; 0x7fffffff after a double press
    Ram<s16> recoil_time;      // 13 after a shot, counts down
    Point recoil;              // moves operator and turret
    Ram<s16> recoil_length;    // in this frame
    Ram<u16> kick;             // push that a shot gives; 0 none
    Ram<u16> unused9;
    Ram<u32> ground_frames;  // on the ground, in a row
};
static_assert(offsetof(MapObject, push) == 256 && sizeof(MapObject) == 564);

// Stands still and aims. Map object 82 is a dome or a gate instead
struct GunTurret : MapObject {
    Ram<u32> is_automatic;         // has no seats: picks its own targets
    Ram<s16> team;                 // number of the team that it fights for; -1 none
    Ram<u16> target_time;          // frames until the next choice; 82: phase of its swing
    Ram<Ptr<WorldObject>> target;  // counted reference
};
static_assert(offsetof(GunTurret, is_automatic) == 564 && sizeof(GunTurret) == 576);

enum ContactPointState : u16 {
    kPointIsOnGround = 0x1,  // touches the ground in this frame
    kPointWasSteep = 0x2,    // the ground was too steep at its last contact
    kPointSlides = 0x4,      // sideways, until it is slow enough to grip
};
enum VehicleControl : u32 {
    kVehicleDrives = 0x1,       // forward; in the air: thrust
    kVehicleReverses = 0x2,     // brakes, then drives backward
    kVehicleStickUp = 0x4,      // flying: nose down; a hovering helicopter climbs
    kVehicleStickDown = 0x8,    // flying: nose up; a hovering helicopter sinks
    kVehicleStickLeft = 0x10,   // turns to one side
    kVehicleStickRight = 0x20,  // turns to the other side
    kVehicleAims = 0x40,        // driver holds aim: no steering, steeper bank, or hovering
    kVehicleTakesOff = 0x80,    // kind 9 only: the drive button was pressed
};
// A map object that moves: a body of up to six contact points with springs between them
struct Vehicle : MapObject {
    Point angles;              // of its matrix: pitch, heading, bank; 4096 a turn
    Point turn_push;           // turning impulses about its x, the upright, its z axis
    Point points_push;         // velocity change of all points; the physics step clears it
    Ram<u32> unread[2];        // cleared at construction
    Point points_centre;       // of its contact points
    Point offset;              // of the position from the centre, along its own axes
    Point points[6];           // contact points in the world
    Point point_speeds[6];     // 64ths of a world unit a frame
    Point previous_points[6];  // before this frame's motion
    Ram<u32> unused[5];
    Ram<u32> unread_word;      // cleared every frame, read by nobody
    Ram<s16> point_drives[6];  // push of each point along its rolling direction
    Ram<s16> wheel_angles[6];  // rolling direction of each point, against the body
    Ram<u16> point_states[6];  // ContactPointState
    Ram<u16> awake;            // 0 at rest, 1 awake, 2 woken without a test
    Ram<u16> ground_points;    // points on the ground; 0: it flies
    Ram<u16> point_count;      // of its type, 1 to 6
    Ram<u16> point_share;      // 4096 / point_count
    Ram<s16> distances[36];    // between every two points at rest, 6 x 6
    Ram<s16> forward_speed;    // 64ths of a world unit a frame; below 0 backward
    Ram<u16> unused2;
    Ram<u32> controls;      // VehicleControl: what its driver wants this frame
    Ram<s16> grip;          // sideways friction of a gripping point, 4096 is 1.0
    Ram<s16> slide_grip;    // the same of a sliding point
    Ram<s16> slide_start;   // sideways speed from which a point slides
    Ram<s16> slide_end;     // sideways speed at which it grips again
    Ram<u16> still_frames;  // without motion or controls; at 3 it rests
    Ram<s16> bottom;        // y of its shape's lower side
    Ram<s16> tilt_push;     // turning impulse about a level axis; nobody sets it
    Ram<u16> unused3;
};
static_assert(offsetof(Vehicle, angles) == 564 && sizeof(Vehicle) == 920);

// Cars and bikes, steered by their front points
struct Car : Vehicle {
    Ram<u32> unused[32];
    Ram<s16> steering;  // angle of the steered wheels
    Ram<u16> unused2;
};
static_assert(offsetof(Car, steering) == 1048 && sizeof(Car) == 1052);

// Planes and helicopters. On the ground they drive like cars
struct Aircraft : Car {
    Ram<s16> bank_rate;   // change of its bank; 0 on the ground
    Ram<s16> pitch_rate;  // change of its pitch; 0 on the ground
};
static_assert(offsetof(Aircraft, bank_rate) == 1052 && sizeof(Aircraft) == 1056);

// Turns on the spot and hardly grips the ground
struct Hovercraft : Vehicle {
    Ram<s16> turn;  // turning speed
    Ram<u16> unused;
};
static_assert(offsetof(Hovercraft, turn) == 920 && sizeof(Hovercraft) == 924);

// Turned by its two tracks, points 0 and 2 against 1 and 3
struct Tank : Vehicle {
    Ram<s16> track_ways[2];    // how far each track has run
    Ram<s16> track_speeds[2];  // 64 times the last step of each track
};
static_assert(offsetof(Tank, track_ways) == 920 && sizeof(Tank) == 928);

// How the motions of walkers go on
struct WalkerState {
    Ram<u32> has_struck;  // 1 from a hit to the next blow's start
    Ram<s16> rise_time;   // frames that it has been standing up; -1 sits
    Ram<u16> unused;
    Ram<u32> is_acting;        // a blow has not ended
    Ram<u32> is_striking;      // in the frames in which the blow can hit
    Ram<u16> ridden_frames;    // with a driver, up to 15
    Ram<u16> kept_heading;     // last heading while the driver held aim
    Ram<u16> frames[2];        // current frame of each motion
    Ram<u32> repeats[2];       // each motion starts again at its end
    Ram<u32> runs_forward[2];  // 0: the frames count down
};
static_assert(sizeof(WalkerState) == 40);

// Walks on level 30: pulls the computer's units aboard, leaps in arcs and carries objects off
struct GiantWalker : Hovercraft {
    Ram<s16> boarding_time;                // frames until units board; below 0: they do
    Ram<s16> push_time;                    // frames left in which units are thrown outward
    Ram<u32> boarding_start;               // milliseconds of the battle
    Ram<u32> is_loaded;                    // all units are aboard
    Ram<u32> is_at_home;                   // stands in its home area, which mends it
    Ram<u32> has_home;                     // 0 for good once the home area is gone
    Ram<u32> flies_to_object;              // 0: to a point
    WalkerState walk;                      // its motions' state
    Transform parts[25];                   // where the parts of its model are
    Ram<u32> motions[2];                   // body and action: 9 puts the carried object down
    Point flight_start;                    // where it took off
    Point flight_end;                      // unless it flies to an object
    Ram<s16> flight_progress;              // 0 to 1024
    Ram<s16> flight_step;                  // progress in a frame, 30
    Ram<s32> repair;                       // 64ths of a point of damage to mend
    Ram<Ptr<WorldObject>> carried_object;  // 0 none
    Ram<Ptr<WorldObject>> flight_target;   // counted reference
    Ram<u32> flight_state;                 // 0 idle, 1 flies, 2 has arrived
};
static_assert(offsetof(GiantWalker, boarding_time) == 924 && sizeof(GiantWalker) == 1832);

// Walks on legs and strikes with an arm
struct Walker : Hovercraft {
    Transform parts[12];          // where the parts of its model are
    Ram<u32> motions[2];          // body, action: 0 stands, 1 sits, 4 walks, 6 and 7 strike
    Transform strike_trail[3];    // where its first part was, newest first
    Point feet[3];                // ends of three of its limbs, in the world; the first is seat_points[0]
    CollisionShape strike_shape;  // a sphere that strikes
    WalkerState walk;             // its motions' state
};
static_assert(offsetof(Walker, parts) == 924 && sizeof(Walker) == 1540);

inline constexpr Ptr<IndexPool> map_object_pool{0x8011736C};               // crates make map objects below 18
inline constexpr Ptr<Ram<Ptr<MapObject>>> map_object_records{0x80117EF4};  // first record
inline constexpr Ptr<Ram<u32>> map_object_size{0x80117EF8};                // below 1832 the giant walker has no room

// false: it has exploded and is to be deleted
constexpr GameMethod<bool(CpuState&, Ptr<MapObject> object)> map_object_frame{13};
// finds its turning circle; turrets: aims
constexpr GameMethod<void(CpuState&, Ptr<MapObject> object)> map_object_turn{14};
constexpr GameMethod<void(CpuState&, Ptr<MapObject> object)> map_object_hum{15};     // tunes the engine's sound
constexpr GameMethod<void(CpuState&, Ptr<MapObject> object)> map_object_recoil{16};  // its weapon has fired
// makes the matrices that its weapon aims by
constexpr GameMethod<void(CpuState&, Ptr<MapObject> object)> map_object_aim{17};
constexpr GameMethod<void(CpuState&, Ptr<MapObject> object)> map_object_end_frame{18};
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_drive{19};
// centre, speed and angles, from its points
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_find_motion{20};
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_find_matrix{21};
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_collide{22};
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_touch_ground{23};
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_move_points{24};
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_animate{25};
constexpr GameMethod<void(CpuState&, Ptr<Vehicle> vehicle)> vehicle_stay_on_map{26};
