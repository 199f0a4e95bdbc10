#include "TugNTugOnlooker.h"
#include "engine/core/Random.h"
#include "game/foundation/Extensions.h"
#include "game/session/ScoringManager.h"
#include "TugNTugFlying.h"

REGISTER(TugNTugOnlooker)

void TugNTugOnlooker::OnCreate() { BREvents::AddListener(this, &TugNTugOnlooker::OnPoints); }

void TugNTugOnlooker::OnPoints(const OnPlayerPointsChangedEvent&)
{
    if (!m_Hops)
        return;
    constexpr float least = 1, most = 5; // metres per second, random for each spectator
    m_Height.speed += Random::cosmetic.Range(least, most);
}

void TugNTugOnlooker::OnFrame()
{
    const float before = m_Height.value;
    m_Height.Advance(Time::delta);
    transform().SetLocalPosition(transform().LocalPosition() + Up * (std::max(0.f, m_Height.value) - std::max(0.f, before)));
    LookAfterBall();
}

void TugNTugOnlooker::LookAfterBall()
{
    constexpr float quick = 6; // share of the remaining rotation per second
    const auto distance = [&](const auto& ball) { return glm::distance(ball->transform().Position(), transform().Position()); };
    const std::vector<Ref<TugNTugFlying>> balls = FindAll<TugNTugFlying>();
    const auto nearest = std::ranges::min_element(balls, {}, distance);
    if (nearest == balls.end())
        return;
    const Vector3 way = GetZeroYNormalizedVector((*nearest)->transform().Position() - transform().Position());
    transform().SetRotation(glm::slerp(transform().Rotation(), LookRotation(way), std::min(1.f, quick * Time::delta)));
}
