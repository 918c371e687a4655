// The models that drop onto the locations, springing as they land.
#pragma once
#include "battle/models/model.h"

struct IndexPool;
struct MotionData;
struct RotLocation;
struct RotModelDef;

struct RotSubModelHandle {
    Ram<Ptr<ModelHandle>> model;  // 0 none
    Ram<u32> unused;
};
static_assert(sizeof(RotSubModelHandle) == 8);

enum LocationModelState : s32 {
    kLocationModelDrops,
    kLocationModelLeaves,
    kLocationModelSettles,
    kLocationModelStands,  // and moves
    kLocationModelIsHeld   // by a marker that rises
};

// The model that drops onto the location that the player looks at, on two springs
struct RotLocationModel {
    Ram<u16> slot;  // in location_model_pool
    Ram<u16> unused;
    Ram<Ptr<ModelHandle>> model;      // 0 none
    RotSubModelHandle sub_models[5];  // looked up and given back, never drawn
    Ram<s16> acceleration;            // upright, like speed
    Ram<s16> speed;                   // 64ths of a world unit a frame
    Point position;                   // follows the location, but for y
    Ram<s16> stretch;                 // of its height, beyond 4096
    Ram<u16> unused2;
    Ram<s16> stretch_speed;  // 16ths a frame
    Ram<s16> stretch_acceleration;
    Ram<LocationModelState> state;
    Ram<Ptr<RotLocation>> location;
    Ram<Ptr<RotModelDef>> model_def;
    Ram<u32> frame;  // of its motion
};
static_assert(sizeof(RotLocationModel) == 84);

constexpr u32 kMostLocationModels = 8;
inline constexpr Ptr<IndexPool> location_model_pool{0x800CCBA0};
inline constexpr Ptr<RotLocationModel> location_models{0x800CCBB8};       // [kMostLocationModels]
inline constexpr Ptr<Ram<Ptr<MotionData>>> location_motions{0x800CD8B8};  // [9] by location model; 0 none
// in the heap: one for each node of the model drawn; as many as the longest motion has frames
inline constexpr Ptr<Ram<Ptr<Transform>>> location_pose{0x800CD8DC};

// Gives its models back; flag 1 its slot too.
void rot_location_model_destruct(Ptr<RotLocationModel> model, u32 flags);
// Lets it drop onto a location.
Ptr<RotLocationModel> rot_location_model_setup(Ptr<RotLocationModel> model, Ptr<RotModelDef> model_def,
                                               Ptr<RotLocation> location);
// Takes a record. Null: none is free.
Ptr<RotLocationModel> rot_location_model_new();
// Makes all records free.
void rot_location_models_pool_init(u16 capacity);
// A frame of all of them; those that have left are destroyed.
void rot_location_models_update();
// Draws all of them.
void rot_location_models_draw(CpuState&);
// A frame: it springs, stands or leaves. False: it is gone.
bool rot_location_model_update(Ptr<RotLocationModel> model);
// Squashes it, as when a marker lands.
void rot_location_model_bump(Ptr<RotLocationModel> model);

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<s32>> spring_damping{0x800CCE58};    // of the location models
inline constexpr Ptr<Ram<s32>> spring_stiffness{0x800CCE5C};  // likewise
