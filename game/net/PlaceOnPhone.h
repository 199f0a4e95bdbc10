#pragma once
#include <string>

// After a game and at its celebration a phone tells its player how it went. 1: won.
void ShowPlaceOnPhone(const std::string& guid, int place);
