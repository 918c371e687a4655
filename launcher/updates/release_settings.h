// Where releases come from, and whose signature they carry. Whoever publishes releases fills this in; without a host
// nothing is asked for and nothing installed.
#pragma once
#include <string_view>

constexpr std::string_view kReleaseApiHost = "";  // answers questions about releases
constexpr std::string_view kReleaseWebHost = "";  // has their files and pages

constexpr std::string_view kLauncherRepository = "VornGommels/VornGommels";  // owner and name
constexpr std::string_view kEditorRepository = "VornGommels/LevelEditor";

// The public halves of two ECDSA P-256 keys: "ECS1", the size 32 as a little-endian word, X and Y, all as 144
// hexadecimal digits.
constexpr std::string_view kLauncherKey = "";
constexpr std::string_view kEditorKey = "";
