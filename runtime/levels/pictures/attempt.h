// How a picture's failure reaches the caller: as false and a message.
#pragma once
#include "levels/bytes.h"

template <class Draw>
bool attempt_picture(const char* who, std::string& error, Draw draw) {
    error.clear();
    try {
        draw();
        return true;
    } catch (const Fail& fail) {
        error = fail.what();
    } catch (const std::exception& exception) {
        error = std::string(who) + ": " + exception.what();
    }
    return false;
}
