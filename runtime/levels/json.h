// Reads JSON: strict about its structure, lenient about numbers and literals.
#pragma once
#include "host/types.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

struct JsonValue {
    enum Type { null, boolean, number, string, array, object } type = null;
    double value = 0;
    bool flag = false;
    std::string text;
    std::vector<JsonValue> items;
    std::map<std::string, JsonValue, std::less<>> members;  // of a repeated key the last one
};

struct JsonCursor {
    std::string_view rest;
    int depth = 0;
    int values = 0;  // read so far
};

// Reads one value and stops right behind it. Values lie at most 32 deep, and there are at most 100,000 of them: in
// memory they take far more room than in the file.
bool package_json_parse(JsonCursor& cursor, JsonValue& value);

const JsonValue* package_json_member(const JsonValue& object, std::string_view key);  // null: there is none

// A text to be shown, cut between two characters, without control characters. Empty: no such text.
std::string package_json_text(const JsonValue& object, std::string_view key, std::size_t most_bytes);

bool package_json_is_integer(const JsonValue& value, double low, double high);
