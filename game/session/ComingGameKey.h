#pragma once
#include <string>
#include <vector>

// The game that is being loaded, as menus name it: "PIRATE_Pong". Empty on the way to the couch or the board.
std::vector<std::string> ComingGameKey();
