// Models in use: an object's handle on one, and where its nodes are in a frame of a motion.
#pragma once
#include "battle/models/model.h"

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
inline constexpr Ptr<ModelHandle> model_handles{0x800BB498};    // [290]
inline constexpr Ptr<IndexPool> pose_pool{0x800BC238};          // 44 slots
inline constexpr Ptr<ModelPose> model_poses{0x800BE590};        // [44]

// Makes all ModelHandles free.
void eng_model_handles_init();
// A free ModelHandle; the caller sets model and pose.
Ptr<ModelHandle> eng_model_handle_alloc();
// Gives a ModelHandle back; its pose has to go first.
void free_model(Ptr<ModelHandle> handle);  // with its pose; null: there is none
// Copies motion data into the heap. Null: it is none.
Ptr<MotionData> eng_motion_data_keep(Ptr<MotionData> chunk, u32 size);
// Poses the chosen parts as they are in a frame.
void eng_motion_pose_parts(Ptr<MotionData> data, u32 frame, Ptr<Transform> parts, u32 part_mask);
// Angles and place of one part in a frame.
void eng_motion_pose_part(Ptr<MotionData> data, u16 frame, Ptr<PartPose> out, u32 part);
// Makes all ModelPoses free.
void eng_poses_init();
// A free ModelPose, without any turn.
Ptr<ModelPose> eng_pose_alloc();
// Gives a ModelPose back.
void eng_pose_free(Ptr<ModelPose> pose);
