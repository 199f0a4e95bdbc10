#pragma once
#include "engine/ui/Layout.h"
#include "game/foundation/BRMonoBehaviour.h"

// Keeps the cards of a menu, which stand at the bottom, where the thumb is. On a phone that is held sideways all of them stand in one row,
// as large as it can be. Whoever looks over them stands behind their upper edge, larger on a long phone.
class CardsInReach : public Component {
public:
    void OnCreate() override { m_Columns = object->Get<Grid>()->columns; }
    void OnFrame() override;

private:
    Vector2 m_Margin{48, 550}; // canvas units: at each side, and what title and note take above and below
    Ref<Rectangle> m_LooksOver;
    int m_Columns = 0; // none: one row

    CLASS(CardsInReach, Component, m_Margin, m_LooksOver)
};
