#pragma once
#include <string_view>

// The gamepad's buttons, by the names that Input uses.
struct QZ5ControllerMap {
    static constexpr std::string_view BUTTON_SOUTH = "south", BUTTON_EAST = "east", BUTTON_NORTH = "north", BUTTON_WEST = "west";
    static constexpr std::string_view BUTTON_L1 = "joystick button 4", BUTTON_L2 = "joystick button 6", BUTTON_R1 = "joystick button 5";
    static constexpr std::string_view BUTTON_OPTIONS = "o";
};
