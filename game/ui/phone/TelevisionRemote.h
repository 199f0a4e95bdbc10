#pragma once
#include "engine/core/SceneObject.h"
#include "engine/data/Registry.h"

using namespace engine;

// The phone as a remote control for the television: opens windows there, and acts as a gamepad while one of them is open.
class TelevisionRemote : public Component {
public:
    static constexpr const char* PanelId = "Remote";                                     // sent in place of the name of a menu panel
    static constexpr std::string_view Options = "options", Help = "help", Sofa = "sofa"; // what it opens
    static constexpr std::string_view Buttons[] = {"up", "down", "left", "right", "south", "east"};

    void Press(std::string item);
    void OnCreate() override;
    void OnEnable() override;

private:
    double m_Asked = -Infinity;         // real time when the player last requested a window
    double m_Since = 0;                 // real time when the phone became a gamepad
    std::optional<double> m_Touched;    // real time when the finger of the current press went down
    std::optional<double> m_LastTapped; // m_Since, or the time of the last tap for the game; empty once taps are meant for the window

    CLASS(TelevisionRemote, Component)
};
