// Any text as JSON: what is read stays within the depth, and texts are cut where they should be.
#include "levels/json.h"

#include <cstdlib>

static void check(const JsonValue& value, int depth) {
    if (depth > 32) std::abort();
    for (const JsonValue& item : value.items) check(item, depth + 1);
    for (const auto& [key, member] : value.members) {
        if (package_json_text(value, key, 5).size() > 5) std::abort();
        check(member, depth + 1);
    }
}

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    JsonCursor cursor{{reinterpret_cast<const char*>(data), size}};
    JsonValue value;
    if (package_json_parse(cursor, value)) check(value, 1);
    return 0;
}
