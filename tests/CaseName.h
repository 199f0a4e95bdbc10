#pragma once
#include <algorithm>
#include <string>

// Turns words into the name of a parameterized test case, which may contain only letters and digits.
inline std::string CaseName(std::string words)
{
    std::replace_if(words.begin(), words.end(), [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    return words;
}
