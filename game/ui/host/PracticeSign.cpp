#include "PracticeSign.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Canvas.h"
#include "game/foundation/CustomEases.h"

REGISTER(UIPracticeSign, ShowSign, TransitionToCorner)

void UIPracticeSign::ShowSign() { ScaleTo(transform(), m_FullScale, m_ShowDuration).SetEase(OutBouncy025).SetClock(Clock::Game); }

void UIPracticeSign::TransitionToCorner()
{
    constexpr float height = -450; // canvas units from the middle of the screen
    const float side = static_cast<float>(m_Location);
    const float frame = m_Frame->sizeDelta.x * .5f * side, badge = m_Badge->sizeDelta.x * side;
    const Ref<Canvas> canvas = object->InParents<Canvas>(true);
    const float edge = canvas ? canvas->Size().x * .5f * side : (frame + badge) * 2;
    for (Tween move : {ScaleTo(transform(), 1, m_ToCornerDuration), ScaleTo(*m_Group, m_GroupScale, m_ToCornerDuration),
                       LocalMoveTo(*m_Group, {edge - (frame + badge * .5f), height, 0}, m_ToCornerDuration),
                       LocalMoveTo(*m_Frame, Vector3(0), m_ToCornerDuration), LocalMoveTo(*m_Badge, {frame, 0, 0}, m_ToCornerDuration)})
        move.SetClock(Clock::Game);
}
