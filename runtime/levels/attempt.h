// How a failure reaches whoever asked for a package, a level or a picture: as false and a message.
#pragma once
#include "levels/bytes.h"

// `who` stands before what the standard library says, such as that memory is short.
template <class Work>
bool attempt(const char* who, std::string& error, Work work) {
    error.clear();
    try {
        work();
        return true;
    } catch (const Fail& fail) {
        error = fail.what();
    } catch (const std::exception& exception) {
        error = std::string(who) + ": " + exception.what();
    }
    return false;
}
