#include "TugOutFriend.h"
#include "game/foundation/Extensions.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "TugOutBalls.h"

REGISTER(TugOutFriend)

void TugOutFriend::OnDisputed(const TugNTugCoopDisputedStart& event)
{
    constexpr float hop = 7; // metres a second
    if (event.Team == object->InParents<TugNTugCoopObject>()->Team)
        m_Height.speed += hop;
}

void TugOutFriend::OnFrame()
{
    const float before = m_Height.value;
    m_Height.Advance(Time::delta);
    transform().SetLocalPosition(transform().LocalPosition() + Up * (std::max(0.f, m_Height.value) - std::max(0.f, before)));
    LookAfterBall();
}

void TugOutFriend::LookAfterBall()
{
    constexpr float quick = 8; // the share of the way that it turns, a second
    const auto distance = [&](const auto& ball) { return glm::distance(ball->transform().Position(), transform().Position()); };
    const std::vector<Ref<TugOutBall>> balls = FindAll<TugOutBall>();
    const auto nearest = std::ranges::min_element(balls, {}, distance);
    if (nearest == balls.end())
        return;
    const Vector3 way = GetZeroYNormalizedVector((*nearest)->transform().Position() - transform().Position());
    transform().SetRotation(glm::slerp(transform().Rotation(), LookRotation(way), std::min(1.f, quick * Time::delta)));
}
