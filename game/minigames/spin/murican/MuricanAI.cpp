#include "MuricanAI.h"
#include "MuricanGameState.h"
#include "MuricanGoal.h"
#include "MuricanPlayer.h"

REGISTER(MuricanAI)

static float FlatDistance(const Transform& one, const Transform& other)
{
    const Vector3 way = one.Position() - other.Position();
    return glm::length(Vector2(way.x, way.z));
}

// It never runs for the goal that it defends.
bool MuricanAI::ExtraInterestCondition(const Collider& thing) const
{
    const auto goal = thing.object->Get<MuricanGoal>();
    return !goal || goal->Team() != Player->Team;
}

Ref<Transform> MuricanAI::FindPointOfInterest()
{
    Ref<Transform> best = InLevel::FindPointOfInterest();
    if (!best)
        best = FindCarrier();
    if (!best) // a teammate has the ball
        return FindLookout();
    if (Player->IsHoldingItem())
        return best;
    if (PushesAtOwnGoal(*best) || (MayStayBack(*best) && Random::game.Range(0.f, 1.f) < m_Laziness))
        if (const auto lookout = FindLookout())
            return lookout;
    return best;
}

// The nearest opponent who carries a ball. Teammates may keep theirs.
Ref<Transform> MuricanAI::FindCarrier() const
{
    std::vector<Ref<Transform>> carriers;
    for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players())
        if (player->Team != Player->Team && player->IsHoldingItem())
            carriers.push_back(&player->MovableRoot()->transform());
    const auto nearest =
        std::ranges::min_element(carriers, {}, [this](const Ref<Transform>& one) { return FlatDistance(*one, Player->transform()); });
    return nearest == carriers.end() ? nullptr : *nearest;
}

bool MuricanAI::PushesAtOwnGoal(const Transform& ball) const
{
    if (muricanSceneContext->MuricanRules()->GameType == eMuricanGameType::Football)
        return false;
    const Vector3 goal = muricanSceneContext->SpecificGameState()->GetGoal(Player->Team)->transform().Position();
    return Angle(ball.Position() - Player->transform().Position(), goal - ball.Position()) < m_OwnGoalAngle;
}

bool MuricanAI::MayStayBack(const Transform& ball) const
{
    return std::ranges::any_of(sceneContext->PlayerManager()->Players(), [&](const Ref<ServerPlayer>& friendly) {
        return friendly != Player && friendly->Team == Player->Team &&
               FlatDistance(friendly->transform(), ball) < FlatDistance(Player->transform(), ball);
    });
}

// Skips points that it has already reached, because it would dither there.
Ref<Transform> MuricanAI::FindLookout() const
{
    constexpr float isThere = 2; // metres
    std::vector<Ref<Transform>> places = muricanSceneContext->SpecificGameState()->AILookoutPoints(Player->Team);
    std::erase_if(places, [&](const Ref<Transform>& place) { return FlatDistance(*place, Player->transform()) < isThere; });
    return places.empty() ? nullptr : places[Random::game.Range(0, static_cast<int>(places.size()))];
}
