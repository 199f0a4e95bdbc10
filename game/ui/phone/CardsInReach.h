#pragma once
#include "engine/ui/Layout.h"
#include "game/foundation/BRMonoBehaviour.h"

// Keeps the cards of a menu, which stand at the bottom, where the thumb is. On a phone that is held sideways all of them stand in one row,
// as large as it can be. Whoever looks over them stands behind their upper edge, larger on a long phone.
class CardsInReach : public Component {
public:
    void OnCreate() override { m_Rows = object->Get<Grid>()->rows; }
    void OnFrame() override;

private:
    Vector2 m_Margin{48, 550}; // canvas units: at each side, and what title and note take above and below
    Ref<Rectangle> m_LooksOver;
    int m_Rows = 1;

    CLASS(CardsInReach, Component, m_Margin, m_LooksOver)
};
