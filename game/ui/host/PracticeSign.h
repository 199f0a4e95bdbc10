#pragma once
#include "engine/ui/Rectangle.h"
#include "game/foundation/BRMonoBehaviour.h"

// Shows that a game is only practice: first large, then in a lower corner, where it stays as a reminder.
class UIPracticeSign : public BRGameObject {
public:
    enum class PracticeSignLocation { LeftCorner = -1, RightCorner = 1 };

    // Called by its clip
    void ShowSign();
    void TransitionToCorner();

private:
    float m_FullScale = 1, m_ShowDuration = 2; // the duration is in seconds
    PracticeSignLocation m_Location = PracticeSignLocation::LeftCorner;
    float m_ToCornerDuration = 2; // seconds
    float m_GroupScale = .75f;    // in the corner
    Ref<Rectangle> m_Group, m_Frame, m_Badge;

    CLASS(UIPracticeSign, BRGameObject, m_FullScale, m_ShowDuration, m_Location, m_ToCornerDuration, m_GroupScale, m_Group, m_Frame,
          m_Badge)
};
