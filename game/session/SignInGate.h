#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// While its scene is there, new players may join. When it closes, those who have come are the players of the game.
class SignInGate : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

    CLASS(SignInGate, Component)
};
