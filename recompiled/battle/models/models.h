// All loaded models, by number and name: how they are built, found, and given a side's colours.
#pragma once
#include "battle/models/matrices.h"
#include "battle/models/model.h"

struct TexturePalette;
struct NamedTexture;

// Its commands follow
struct ModelFileNode {
    Ram<u32> head_size;  // the commands begin there
    PackedPose pose;     // angles and position
    Ram<u32> colour;
    Point corner_a;      // of its box
    Point corner_b;      // of its box
    Ram<u8> texture[8];  // name
    Ram<u8> name[32];
};
static_assert(sizeof(ModelFileNode) == 72);

// Its nodes follow
struct ModelFilePart {
    Ram<u32> head_size;  // the first node begins there
    Ram<u16> unused;
    Ram<u16> count;  // of its nodes
    Ram<u32> unused2[8];
};
static_assert(sizeof(ModelFilePart) == 40);

// Head of a model on the disc, laid out like a ModelSet. Its parts follow
struct ModelFile {
    Ram<u8> name[32];
    Ram<u16> part_count;  // the builder writes how many it keeps
    Ram<u16> has_parts;   // 0: no model
};
static_assert(sizeof(ModelFile) == 36);

// 1 while the level's own models are built: each keeps both levels of detail
inline constexpr Ptr<Ram<u32>> keeps_two_parts{0x800BB47C};
inline constexpr Ptr<Ram<u16>> model_count{0x800BE0E0};  // 0 before the models load
// [290] cleared first; in the order of files 754, 755, 756
inline constexpr Ptr<Ram<Ptr<ModelSet>>> models{0x800BE0E4};
// [9] for each category a table from id to place in `models`, 0xffff none; 0: no table
inline constexpr Ptr<Ram<Ptr<Ram<u16>>>> model_numbers{0x800BE56C};

// There are none.
void clear_models();
// How primitives name this texture; all 0 for null.
void eng_texref_from_image(Ptr<TextureRef> out, Ptr<NamedTexture> texture, Ptr<TexturePalette> clut);
// Gives a part the colours of another side, until it is shifted back.
void eng_model_part_shift_palette(Ptr<ModelPart> part, s16 rows);
// Makes the next drawing of the part flash in a colour; 0 changes nothing.
void eng_model_part_set_flash(Ptr<ModelPart> part, u16 flash);
// Loads the models of a file; gives the number of the last one.
s16 eng_models_load(CpuState&, s16 file, u32);
// Makes a copy with another texture; gives its number.
s16 eng_model_clone(CpuState&, s16 model, Ptr<NamedTexture> texture);
// Enters a model, or null; gives its number.
s16 eng_model_register(Ptr<ModelSet> model);
// A model by its name; null and number 0xffff: there is none.
Ptr<ModelSet> eng_model_find(Text name, Ptr<Ram<u16>> number);
// The same without the number.
Ptr<ModelSet> eng_model_find_set(Text name);
// Makes the empty table of a category's model numbers.
void eng_model_index_create(u32 category, u16 count);
// Enters the model of that name into it; gives its number, -1 for none.
s16 eng_model_index_set(u32 category, s16 id, Text name);
// Gives a whole model the colours of another side, for good.
void eng_model_shift_palette(u32 category, u16 id, s16 rows);
// Gives the handle the model with this id; null: there is none.
void eng_model_lookup(Ptr<ModelHandle> handle, u32 category, u16 id);
// A new handle with it, without a pose. Null: all handles are in use.
Ptr<ModelHandle> handle_of_model(u32 category, u16 id);

// --- Building --------------------------------------------------------------------------------------
// Builds a model in a heap block. Null: the file has none.
Ptr<ModelSet> eng_model_build(CpuState&, Ptr<ModelFile> file, u32, u32);
