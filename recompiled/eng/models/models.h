// All loaded models, by number and name: how they are built, found, and given a side's colours.
#pragma once
#include "eng/models/matrices.h"
#include "eng/models/model.h"

struct TextureClutEntry;
struct TextureDirEntry;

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

// How primitives name this texture; all 0 for null.
constexpr GameRoutine<void(Ptr<TextureRef> out, Ptr<TextureDirEntry> texture, Ptr<TextureClutEntry> clut)>
    eng_texref_from_image{0x8009CF58};
// Gives a part the colours of another side, until it is shifted back.
constexpr GameRoutine<void(Ptr<ModelPart> part, s16 rows)> eng_model_part_shift_palette{0x8009CFF0};
// Makes the next drawing of the part flash in a colour; 0 changes nothing.
constexpr GameRoutine<void(Ptr<ModelPart> part, u16 flash)> eng_model_part_set_face_field{0x8009D054};
// Loads the models of a file; gives the number of the last one.
constexpr GameRoutine<s16(CpuState&, s16 file, u32)> eng_bind_file_load{0x800AAF30};
// Makes a copy with another texture; gives its number.
constexpr GameRoutine<s16(CpuState&, s16 model, Ptr<TextureDirEntry> texture)> eng_model_clone{0x800AB028};
// Enters a model, or null; gives its number.
constexpr GameRoutine<s16(Ptr<ModelSet> model)> eng_model_register{0x800AB268};
// A model by its name; null and number 0xffff: there is none.
constexpr GameRoutine<Ptr<ModelSet>(Text name, Ptr<Ram<u16>> number)> eng_model_find{0x800AB29C};
// The same without the number.
constexpr GameRoutine<Ptr<ModelSet>(Text name)> eng_model_find_set{0x800AB380};
// The number alone; -1: there is none.
constexpr GameRoutine<s16(Text name)> eng_model_find_index{0x800AB3A0};
// Makes the empty table of a category's model numbers.
constexpr GameRoutine<void(u32 category, u16 count)> eng_model_index_create{0x800AB3C4};
// Enters the model of that name into it; gives its number, -1 for none.
constexpr GameRoutine<s16(u32 category, s16 id, Text name)> eng_model_index_set{0x800AB440};
// Gives a whole model the colours of another side, for good.
constexpr GameRoutine<void(u32 category, u16 id, s16 rows)> eng_model_shift_palette{0x800AB494};
// Gives the handle the model with this id; null: there is none.
constexpr GameRoutine<void(Ptr<ModelHandle> handle, u32 category, u16 id)> eng_model_lookup{0x800AB5E4};

// --- Building --------------------------------------------------------------------------------------
// Builds a model in a heap block. Null: the file has none.
constexpr GameRoutine<Ptr<ModelSet>(CpuState&, Ptr<ModelFile> file, u32, u32)> eng_model_build{0x8009C508};
// Turns a node's box into the part's space; the corners get the new bounds.
constexpr GameRoutine<void(Ptr<ModelNode> node, Ptr<Point> corner_a, Ptr<Point> corner_b)> eng_model_box_transform{
    0x8009C6E4};
// Builds one part and gives its size; `length`, unless null, becomes that in the file.
constexpr GameRoutine<u32(CpuState&, Ptr<ModelPart> to, Ptr<ModelFilePart> from, Ptr<Ram<u32>> length, u32)>
    eng_model_part_build{0x8009C8F4};
