// Letter case of file names and keywords: A to Z alone, whatever the machine's language.
#pragma once
#include <string>

inline std::string lower_case(std::string text) {
    for (char& sign : text)
        if (sign >= 'A' && sign <= 'Z') sign += 'a' - 'A';
    return text;
}

inline std::string upper_case(std::string text) {
    for (char& sign : text)
        if (sign >= 'a' && sign <= 'z') sign -= 'a' - 'A';
    return text;
}
