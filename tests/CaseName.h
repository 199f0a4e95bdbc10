#pragma once
#include <algorithm>
#include <string>

// Of a case in a table of tests: such names may hold letters and digits only.
inline std::string CaseName(std::string words)
{
    std::replace_if(words.begin(), words.end(), [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    return words;
}
