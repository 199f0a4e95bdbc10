#pragma once
#include "game/loc/Localizers.h"

// While a game is loaded: what it is called, what it is about, and what is new in its world.
class ComingGame : public Component {
public:
    void Show(const std::string& gameKey); // "PIRATE_Pong"; hides itself when there is no such game

private:
    Ref<BriLocTextLocalizer> m_Name, m_Goal, m_World;
    Ref<SceneObject> m_WorldCard;

    CLASS(ComingGame, Component, m_Name, m_Goal, m_World, m_WorldCard)
};
