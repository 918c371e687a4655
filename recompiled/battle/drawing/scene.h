// Draws models and, sector by sector, all objects in sight.
#pragma once
#include "battle/models/model.h"

enum LightMode : u32 { kModelIsFlat = 0, kModelIsLit = 2 };

// Draws a node; pose null: its own.
void eng_node_draw(CpuState&, Ptr<ModelPart>, Ptr<ModelNode> node, Ptr<Transform> pose, u32 light_mode,
                   Ptr<Transform> parent, Ptr<RotationMatrix> lights);
// Draws all nodes of a model at an object's place.
u32 eng_model_draw_at_object(CpuState&, Ptr<ModelPart> part, Ptr<Placement> placement, Ptr<Transform> pose,
                             u32 light_mode, s16 lean_x, s16 lean_z);
// The same by angles and position.
u32 eng_model_draw_at_angles(CpuState&, Ptr<ModelPart> part, Ptr<ShortVector> angles, Ptr<ShortVector> position,
                             u32 light_mode);
// Draws all visible objects of these categories.
void eng_draw_sector_lists(CpuState&, u16 categories);

// --- For those who draw objects --------------------------------------------------------------------
// What a drawer has changed in the GTE. Those of whole lists are told by it what to load again.
enum GteChange : u32 { kRotationChanged = 1, kLightsChanged = 2, kTranslationChanged = 4, kAllChanged = 7 };
void gte_restore_view(u32 changed);  // the camera and the scene's light

Ptr<ModelPart> model_part(Ptr<ModelHandle> model, u32 detail = 0);  // null: there is none
Ptr<ModelNode> model_node(Ptr<ModelPart> part, u32 number);         // likewise

// Whether some of a model can be in sight, and not nearer than that. The GTE's light changes.
bool is_model_in_sight(CpuState&, Ptr<ModelPart> part, Ptr<ShortVector> position, s32 nearest = -0x10000);

// From an object to the screen, in three steps: where it stands, how it is bent, how it is turned. Then its nodes can
// be drawn.
void place_model(Ptr<Transform> matrix, s32 x, s32 y, s32 z);
void shear_model(Ptr<Transform> matrix, s16 lean_x, s16 lean_z);  // nothing for 0
void stretch_model(Ptr<Transform> matrix, s32 across, s32 up);    // 4096: as it is
u32 turn_model(Ptr<Transform> matrix, Ptr<RotationMatrix> turn, Ptr<RotationMatrix> lights, u32 light_mode);

// How the nodes of an object are drawn
struct ModelView {
    Ptr<Transform> matrix;  // from it to the screen
    Ptr<RotationMatrix> lights;
    u32 light_mode;
};
// pose null: the node's own
void draw_node(CpuState&, const ModelView&, Ptr<ModelNode> node, Ptr<Transform> pose, bool is_translucent = false,
               u32 blending = 0);
