#pragma once
#include "engine/core/SceneObject.h"
#include "engine/data/Registry.h"

using namespace engine;

// The phone as the television's remote: opens its windows, and is a pad while one of them is open.
class TelevisionRemote : public Component {
public:
    static constexpr const char* PanelId = "Remote";                                     // where a menu's panel would stand
    static constexpr std::string_view Options = "options", Help = "help", Sofa = "sofa"; // what it opens
    static constexpr std::string_view Buttons[] = {"up", "down", "left", "right", "south", "east"};

    void Press(std::string item);
    void OnCreate() override;
    void OnEnable() override;

private:
    double m_Asked = -Infinity;         // real time at which its player has asked for a window
    double m_Since = 0;                 // … at which it became a pad
    std::optional<double> m_Touched;    // … at which the finger came that presses now
    std::optional<double> m_LastTapped; // while its player may still be tapping for the game

    CLASS(TelevisionRemote, Component)
};
