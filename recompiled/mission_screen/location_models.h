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

inline constexpr Ptr<IndexPool> location_model_pool{0x800CCBA0};          // 8 slots
inline constexpr Ptr<RotLocationModel> location_models{0x800CCBB8};       // [8]
inline constexpr Ptr<Ram<Ptr<MotionData>>> location_motions{0x800CD8B8};  // [9] by location model; 0 none
// in the heap: one for each node of the model drawn; as many as the longest motion has frames
inline constexpr Ptr<Ram<Ptr<Transform>>> location_pose{0x800CD8DC};

// Changes nothing.
constexpr GameRoutine<Ptr<RotLocationModel>(Ptr<RotLocationModel> model)> rot_location_model_construct{0x800C6C38};
// Gives its models back; flag 1 its slot too.
constexpr GameRoutine<void(Ptr<RotLocationModel> model, u32 flags)> rot_location_model_destruct{0x800C6C40};
// Lets it drop onto a location.
constexpr GameRoutine<Ptr<RotLocationModel>(Ptr<RotLocationModel> model, Ptr<RotModelDef> model_def,
                                            Ptr<RotLocation> location)>
    rot_location_model_setup{0x800C6CB8};
// Takes a record.
constexpr GameRoutine<Ptr<RotLocationModel>()> rot_location_model_new{0x800C6E2C};
// Gives the record back.
constexpr GameRoutine<void(Ptr<RotLocationModel> model)> rot_location_model_delete{0x800C6E78};
// Does nothing.
constexpr GameRoutine<void(u32)> rot_location_models_prepare{0x800C6F48};
// Makes all records free.
constexpr GameRoutine<void(u16 capacity)> rot_location_models_pool_init{0x800C6F50};
// A frame of all of them; those that have left are destroyed.
constexpr GameRoutine<void(u32)> rot_location_models_update{0x800C6F78};
// Draws all of them.
constexpr GameRoutine<void(CpuState&)> rot_location_models_draw{0x800C7038};
// A frame: it springs, stands or leaves. False: it is gone.
constexpr GameRoutine<bool(Ptr<RotLocationModel> model, u32)> rot_location_model_update{0x800C70C8};
// Loads camera and lights into the GTE and draws it.
constexpr GameRoutine<void(CpuState&, Ptr<RotLocationModel> model)> rot_location_model_draw{0x800C73C8};
// Draws its nodes as they are posed.
constexpr GameRoutine<void(CpuState&, Ptr<RotLocationModel> model)> rot_location_model_draw_parts{0x800C74B8};
// Squashes it, as when a marker lands.
constexpr GameRoutine<void(Ptr<RotLocationModel> model)> rot_location_model_bump{0x800C7698};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<s32>> spring_damping{0x800CCE58};    // of the location models
inline constexpr Ptr<Ram<s32>> spring_stiffness{0x800CCE5C};  // likewise
