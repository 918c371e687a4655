#include "console/image_tables.h"

#include "host/log.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

namespace {

// Files of game functions fill them before main() begins.
constinit std::vector<ImageTable> tables;
constinit std::vector<u32> cases;

u32 word_at(u32 address) { return *Ptr<Ram<u32>>{address}; }

// A function begins where another one has ended: behind a jump to a register, the instruction in its slot, and fillers.
enum Beginning { kWithoutCode, kBegins, kLiesWithin };
Beginning beginning_at(u32 address) {
    constexpr u32 kMostFillers = 8;
    if (!word_at(address) && !word_at(address + 4)) return kWithoutCode;
    const auto is_end = [](u32 word) { return (word & 0xFC1FFFFF) == 0x00000008; };
    u32 before = address - 4;
    while (!word_at(before))
        if (before -= 4; address - before > 4 * kMostFillers) return kWithoutCode;
    return is_end(word_at(before)) || is_end(word_at(before - 4)) ? kBegins : kLiesWithin;
}

bool is_known_case(u32 address) { return std::ranges::find(cases, address) != cases.end(); }

// What does not hold, for one line of the log: how many, and the first of them.
struct Misses {
    u32 count = 0;
    std::string first = {};

    void add(u32 address) {
        constexpr u32 kMostShown = 8;
        if (++count > kMostShown) return;
        char text[16];
        std::snprintf(text, sizeof text, " %08X", address);
        first += text;
    }
};

void check_beginnings(const CodeImage& image, const std::vector<u32>& functions) {
    Misses misses;
    u32 count = 0, begin = 0;
    for (const u32 function : functions) {
        if (function < image.start || function >= image.end) continue;
        const bool follows_data = !count++;
        if (follows_data || is_known_case(function)) continue;
        const Beginning beginning = beginning_at(function);
        if (beginning == kBegins) ++begin;
        if (beginning == kLiesWithin) misses.add(function);
    }
    if (misses.count && begin)  // a disc of our own has no code, where C++ takes its place
        log_printf("images: %s: %u of %u functions begin where no other ends:%s\n", image.name, misses.count, count,
                   misses.first.c_str());
}

void check_functions(const ImageTable& table, const std::vector<u32>& functions) {
    const auto is_function = [&](u32 address) { return std::ranges::binary_search(functions, address); };
    const bool has_methods = table.kind == ImageTable::kMethods;
    const auto entry = [&](u32 i) {
        return has_methods ? u32(Ptr<VirtualSlot>{table.address}[i].method) : word_at(table.address + 4 * i);
    };
    Misses misses;
    for (u32 i = 0; i < table.count; ++i) {
        const u32 function = entry(i);
        if (!function || is_function(function)) continue;
        if (function % 4 || images_label(function) == "*" || beginning_at(function) == kLiesWithin)
            misses.add(function);
    }
    const char* image = code_images[table.image].name;
    if (misses.count)
        log_printf("images: %s: %u of %u entries at %08X are no functions:%s\n", image, misses.count, table.count,
                   table.address, misses.first.c_str());
    if (is_function(entry(table.count)))
        log_printf("images: %s: the functions at %08X are more than %u\n", image, table.address, table.count);
}

void check_cases(const ImageTable& table) {
    const Ptr<Ram<u32>> words{table.address};
    std::vector<u32> own;
    for (u32 i = 0; i < table.count; ++i) own.push_back(words[i]);
    if (std::ranges::count(own, 0u) == table.count) return;  // a disc without it
    Misses misses;
    for (const u32 word : own)
        if (!is_known_case(word)) misses.add(word);
    const char* image = code_images[table.image].name;
    if (misses.count)
        log_printf("images: %s: %u of %u cases at %08X are unknown:%s\n", image, misses.count, table.count,
                   table.address, misses.first.c_str());
    if (words[table.count] && std::ranges::find(own, words[table.count]) != own.end())
        log_printf("images: %s: the cases at %08X are more than %u\n", image, table.address, table.count);
}

}  // namespace

bool detail::enter_table(const ImageTable& table) { return tables.push_back(table), true; }
bool detail::enter_case(u32 address) { return cases.push_back(address), true; }

void image_tables_check(ImageId image, const std::vector<u32>& functions) {
    check_beginnings(code_images[image], functions);
    for (const ImageTable& table : tables) {
        if (table.image != image) continue;
        if (table.kind == ImageTable::kCases) check_cases(table);
        else check_functions(table, functions);
    }
}
