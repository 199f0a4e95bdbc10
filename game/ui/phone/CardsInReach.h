#pragma once
#include "engine/ui/Layout.h"
#include "game/foundation/BRMonoBehaviour.h"

// Keeps a menu's cards at the bottom of the screen, within the thumb's reach. On a phone held sideways, the cards form a single row, as
// large as possible. m_PeepingApe, the ape that looks over the cards, is placed at their upper edge, and is larger on a tall phone.
class CardsInReach : public Component {
public:
    void OnCreate() override { m_Columns = object->Get<Grid>()->columns; }
    void OnFrame() override;

private:
    Vector2 m_Margin{48, 550}; // canvas units; x: on each side, y: for title and note together, above and below the cards
    Ref<Rectangle> m_PeepingApe;
    int m_Columns = 0; // while upright; 0: a single row

    CLASS(CardsInReach, Component, m_Margin, m_PeepingApe)
};
