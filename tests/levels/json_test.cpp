#include "levels/json.h"

#include <gtest/gtest.h>

namespace {

bool parses(std::string_view text, JsonValue& value) {
    JsonCursor cursor{text};
    return package_json_parse(cursor, value);
}
JsonValue parsed(std::string_view text) {
    JsonValue value;
    EXPECT_TRUE(parses(text, value)) << text;
    return value;
}

TEST(Json, ReadsEveryKindOfValue) {
    const JsonValue value =
        parsed(" {\"a\" : [1, -2.5e1, true, false, null, {}], \"b\":\"x\\u00e9\\n\\/\\uD83D\" } rest");
    const std::vector<JsonValue>& items = package_json_member(value, "a")->items;
    ASSERT_EQ(items.size(), 6u);
    EXPECT_EQ(items[1].value, -25);
    EXPECT_TRUE(items[2].flag);
    EXPECT_EQ(items[3].type, JsonValue::boolean);
    EXPECT_EQ(items[4].type, JsonValue::null);
    EXPECT_EQ(package_json_member(value, "b")->text, "x\xC3\xA9\n/\xED\xA0\xBD");
    EXPECT_EQ(package_json_member(value, "c"), nullptr);
    EXPECT_EQ(package_json_member(items[0], "a"), nullptr);
    EXPECT_EQ(parsed(R"({"a": "one", "a": [2], "a": "three"})").members["a"].text, "three") << "the last one counts";
}

TEST(Json, IsLenientAboutNumbersAndStrictAboutStructure) {
    const std::pair<const char*, double> kNumbers[] = {{"+5", 5}, {".5", 0.5}, {"1.2.3", 1.2}, {"e5", 0},
                                                       {"-", 0},  {"+-5", 0},  {"7e", 7}};
    for (const auto& [text, number] : kNumbers) EXPECT_EQ(parsed(text).value, number) << text;
    JsonValue ignored;
    for (const char* wrong : {"", " ", "{", "[", "[1,]", "{\"a\":1,}", "{a:1}", "{\"a\" 1}", "[1 2]", "\"a", "\"\t\"",
                              "\"\\x\"", "\"\\u00g0\"", "\"\\u00", "tru", "x"})
        EXPECT_FALSE(parses(wrong, ignored)) << wrong;
    const std::string open(32, '['), close(32, ']');
    EXPECT_TRUE(parses(open + close, ignored));
    EXPECT_FALSE(parses(open + "1" + close, ignored)) << "33 deep";
    EXPECT_FALSE(parses(std::string(1 << 20, '['), ignored));

    std::string many = "[0";  // two bytes each, but sixty times that in memory
    for (int i = 2; i < 100'000; ++i) many += ",0";
    EXPECT_TRUE(parses(many + "]", ignored));
    EXPECT_FALSE(parses(many + ",0]", ignored));
}

TEST(Json, TextsAndIntegers) {
    const JsonValue value = parsed(R"({"name": "ab\té€", "size": 45.0, "half": 44.5, "huge": 1e999})");
    EXPECT_EQ(package_json_text(value, "name", 64), "ab \xC3\xA9\xE2\x82\xAC");
    EXPECT_EQ(package_json_text(value, "name", 7), "ab \xC3\xA9") << "no character is cut in two";
    EXPECT_EQ(package_json_text(value, "name", 4), "ab ");
    EXPECT_EQ(package_json_text(value, "size", 64), "");
    const auto is_integer = [&](const char* key) {
        return package_json_is_integer(*package_json_member(value, key), 0, 45);
    };
    EXPECT_TRUE(is_integer("size"));
    EXPECT_FALSE(is_integer("half") || is_integer("huge") || is_integer("name"));
    EXPECT_FALSE(package_json_is_integer(*package_json_member(value, "size"), 0, 44));
}

}  // namespace
