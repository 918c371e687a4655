// Why an online game ends, and what the others are told.
#pragma once
#include "online/packets.h"

struct SessionEnd {
    std::string reason;
    std::optional<std::string> goodbye{};  // nothing: the others know, or find out themselves
    Goodbye::Code code = Goodbye::left;
};

constexpr char kDisbanded[] = "the host disbanded the party";  // also between the machines
constexpr char kOutOfStep[] = "the players fell out of step";
constexpr char kHostLost[] = "connection to the host lost";
constexpr char kOthersLost[] = "connection to the other players lost";
