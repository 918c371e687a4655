#include "additions/six/added_bases.h"

#include "host/text.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::size_t kMostAdded = 4;

// Rows of one map follow each other.
struct Row {
    Place first_base;
    u32 zone, zone_size;
    AddedBase added;
};
constexpr Row kRows[] = {
    {{-5888, 5376}, 0, 0, {{5376, -2304}, {{9984, 0}, 0}, {{9984, -1792}, 3072}, {0, 0}}},
    {{-5888, 5376}, 0, 0, {{-5888, 1280}, {{-9728, 0}, 2048}, {{-9984, 1792}, 1024}, {0, 0}}},
    {{11520, -12032}, 4, 4, {{11008, -2304}, {{9472, 1536}, 512}, {{8704, -256}, 2560}, {9216, -1280}}},
    {{11520, -12032}, 4, 4, {{-9984, -1792}, {{-11776, 1536}, 512}, {{-11520, -128}, 3072}, {-9216, 1024}}},
    {{-4864, -4352}, 0, 0, {{-5888, -13056}, {{-3072, -12800}, 0}, {{-3328, -11008}, 0}, {0, 0}}},
    {{-4864, -4352}, 0, 0, {{8960, -3840}, {{13312, -6144}, 0}, {{12544, -3840}, 0}, {0, 0}}},
    {{-8448, 7936}, 0, 0, {{-5376, 2816}, {{-7424, 2560}, 2048}, {{-6656, 4352}, 512}, {0, 0}}},
    {{-8448, 7936}, 0, 0, {{3328, -2816}, {{6656, -2304}, 0}, {{5632, -4352}, 2560}, {0, 0}}},
    {{-13568, 13056}, 0, 6, {{3328, -256}, {{6400, 0}, 1024}, {{7680, 1792}, 0}, {1280, 3840}}},
    {{-13568, 13056}, 0, 6, {{-4352, 256}, {{-6656, 0}, 1024}, {{-7936, -1792}, 0}, {-1280, -3840}}},
    {{-256, -9472}, 0, 0, {{-6912, -3840}, {{-8192, -5888}, 3072}, {{-6400, -5888}, 0}, {0, 0}}},
    {{-256, -9472}, 0, 0, {{7424, 2816}, {{8448, 5632}, 1024}, {{9472, 3840}, 3584}, {0, 0}}},
    {{11008, 3840}, 0, 4, {{-13568, -9984}, {{-13312, -12544}, 0}, {{-11264, -11264}, 0}, {-13824, -3072}}},
    {{11008, 3840}, 0, 4, {{9472, 13056}, {{12288, 12800}, 0}, {{10240, 11520}, 0}, {4096, 11264}}},
    {{-256, 7936}, 0, 0, {{3840, 3840}, {{9216, 6400}, 0}, {{8704, 4352}, 3072}, {0, 0}}},
    {{-256, 7936}, 0, 0, {{-4352, -4352}, {{-6144, -9216}, 0}, {{-4352, -8704}, 0}, {0, 0}}},
    {{-9472, -256}, 0, 0, {{256, -2304}, {{3584, -2048}, 0}, {{2304, -3840}, 2560}, {0, 0}}},
    {{-9472, -256}, 0, 0, {{-4352, 1792}, {{-1536, 3584}, 0}, {{-1792, 1792}, 3072}, {0, 0}}},
    {{256, -6912}, 0, 0, {{7424, 2816}, {{11520, 7168}, 0}, {{9472, 7424}, 2048}, {0, 0}}},
    {{256, -6912}, 0, 0, {{-7936, 2304}, {{-10752, 7168}, 0}, {{-8960, 7680}, 0}, {0, 0}}},
    {{-5376, 4864}, 0, 0, {{-256, 4864}, {{512, 9216}, 0}, {{-1280, 8192}, 2560}, {0, 0}}},
    {{-5376, 4864}, 0, 0, {{-256, -5376}, {{0, -10752}, 0}, {{-1792, -9728}, 1536}, {0, 0}}},
    {{3328, 2816}, 0, 0, {{-256, 4864}, {{-2304, 3584}, 0}, {{-2304, 5376}, 1024}, {0, 0}}},
    {{3328, 2816}, 0, 0, {{256, -4864}, {{3072, -6400}, 0}, {{3072, -4608}, 1024}, {0, 0}}},
    {{3328, 2816}, 0, 0, {{-3840, 1792}, {{-6656, 2304}, 0}, {{-5120, 512}, 3584}, {0, 0}}},
    {{3328, 2816}, 0, 0, {{3840, -1792}, {{9728, -1536}, 0}, {{8448, 256}, 1536}, {0, 0}}},
    {{0, 0}, 1, 4, {{-12032, 13056}, {{-12288, 11264}, 2048}, {{-10496, 11264}, 0}, {-9984, 12800}}},
    {{0, 0}, 1, 4, {{11520, -13568}, {{12288, -11264}, 0}, {{10496, -11264}, 2048}, {9984, -12800}}},
    {{0, 512}, 1, 4, {{-768, 11008}, {{-1536, 13824}, 0}, {{1280, 13824}, 2048}, {2304, 11776}}},
    {{0, 512}, 1, 4, {{-256, -12032}, {{1536, -13824}, 2048}, {{-1280, -13824}, 0}, {-2304, -11776}}},
};

// Numbers between commas; those that are missing are 0.
template <std::size_t kCount>
std::array<s32, kCount> numbers_of(std::string_view text) {
    std::array<s32, kCount> numbers{};
    const std::vector<std::string_view> pieces = split(text, ",");
    for (std::size_t i = 0; i < std::min(kCount, pieces.size()); ++i) numbers[i] = text_number(pieces[i]);
    return numbers;
}

}  // namespace

AddedBases added_bases_of(Place first_base) {
    AddedBases added;
    for (const Row& row : kRows) {
        if (row.first_base != first_base) continue;
        added.bases.push_back(row.added);
        added.zone = row.zone;
        added.zone_size = row.zone_size;
    }
    added.houses = u32(added.bases.size());
    return added;
}

AddedBases added_bases_from_text(std::string_view bases, std::string_view zones, std::string_view houses) {
    AddedBases added;
    for (const std::string_view text : split(bases, ";")) {
        const auto [x, z] = numbers_of<2>(text);
        if (added.bases.size() < kMostAdded)
            added.bases.push_back({.base = {x, z}, .house = {}, .flag_pole = {}, .blocks_fall = {}});
    }
    if (!zones.empty()) {
        const std::vector<std::string_view> places = split(zones, ";");
        const auto [zone, size] = numbers_of<2>(places[0]);
        added.zone = u32(std::max(zone, 0));
        added.zone_size = u32(std::max(size, 0));
        for (std::size_t i = 1; i < places.size() && i <= added.bases.size(); ++i) {
            const auto [x, z] = numbers_of<2>(places[i]);
            added.bases[i - 1].blocks_fall = {x, z};
        }
    }
    if (houses.empty()) return added;
    for (const std::string_view text : split(houses, ";")) {
        if (added.houses == added.bases.size()) break;
        const auto [x, z, turn, pole_x, pole_z, pole_turn] = numbers_of<6>(text);
        AddedBase& base = added.bases[added.houses++];
        base.house = {{x, z}, turn};
        base.flag_pole = {{pole_x, pole_z}, pole_turn};
    }
    return added;
}
