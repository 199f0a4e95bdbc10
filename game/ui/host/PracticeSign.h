#pragma once
#include "engine/ui/Rectangle.h"
#include "game/foundation/BRMonoBehaviour.h"

// Says that a game is only for practice: first large, then in a lower corner, so that nobody forgets it.
class UIPracticeSign : public BRGameObject {
public:
    enum class PracticeSignLocation { LeftCorner = -1, RightCorner = 1 };

    void ShowSign(); // pops up. This and the next are called by its clip
    void TransitionToCorner();

private:
    float m_FullScale = 1, m_ShowDuration = 2; // seconds
    PracticeSignLocation m_Location = PracticeSignLocation::LeftCorner;
    float m_ToCornerDuration = 2; // seconds
    float m_GroupScale = .75f;    // in the corner
    Ref<Rectangle> m_Group, m_Frame, m_Badge;

    CLASS(UIPracticeSign, BRGameObject, m_FullScale, m_ShowDuration, m_Location, m_ToCornerDuration, m_GroupScale, m_Group, m_Frame,
          m_Badge)
};
