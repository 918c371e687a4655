// Models in use: an object's handle on one, and where its nodes are in a frame of a motion.
#pragma once
#include "eng/models/model.h"

struct IndexPool;

// Angles and place of one node in one frame, unpacked
struct PartPose {
    Point angles;  // negated, 12 bits each
    Point position;
};
static_assert(sizeof(PartPose) == 16);

// All frames of a unit's motions. The keys of each part follow
struct MotionData {
    Ram<u32> mark;         // PAD0: 0x30444150
    Ram<u16> frame_count;  // keys of each part
    Ram<u16> part_count;
};

inline constexpr Ptr<IndexPool> model_handle_pool{0x800BB480};  // 290 slots
inline constexpr Ptr<ModelHandle> model_handles{0x800BB498};    // [290] reached through `model_handle_records`
inline constexpr Ptr<IndexPool> pose_pool{0x800BC238};          // 44 slots
inline constexpr Ptr<ModelPose> model_poses{0x800BE590};        // [44]

// Makes all ModelHandles free.
constexpr GameRoutine<void()> eng_model_handle_pool_init{0x800AB54C};
// A free ModelHandle; the caller sets model and pose.
constexpr GameRoutine<Ptr<ModelHandle>()> eng_model_handle_alloc{0x800AB574};
// Gives a ModelHandle back; its pose has to go first.
constexpr GameRoutine<void(Ptr<ModelHandle> handle)> eng_model_handle_free{0x800AB5BC};
// Copies motion data into the heap. Null: it is none.
constexpr GameRoutine<Ptr<MotionData>(Ptr<MotionData> chunk, u32 size)> eng_pad0_chunk_add{0x800AB748};
// Poses the chosen parts as they are in a frame.
constexpr GameRoutine<void(Ptr<MotionData> data, u32 frame, Ptr<Transform> parts, u32 part_mask)>
    eng_orient_from_packed{0x800AB89C};
// Angles and place of one part in a frame.
constexpr GameRoutine<void(Ptr<MotionData> data, u16 frame, Ptr<PartPose> out, u32 part)> eng_anim_key_unpack{
    0x800AB9E4};
// Makes all ModelPoses free.
constexpr GameRoutine<void()> eng_pose_pool_init{0x800ABA78};
// A free ModelPose, without any turn.
constexpr GameRoutine<Ptr<ModelPose>()> eng_object_slot_alloc{0x800ABAA0};
// Gives a ModelPose back.
constexpr GameRoutine<void(Ptr<ModelPose> pose)> eng_object_free_slot{0x800ABB64};

// --- Its own data ----------------------------------------------------------------------------------
inline constexpr Ptr<Ram<Ptr<ModelHandle>>> model_handle_records{0x800BC230};
