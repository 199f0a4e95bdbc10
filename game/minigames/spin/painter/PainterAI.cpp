#include "PainterAI.h"
#include "engine/physics/Physics.h"
#include "PainterGameState.h"
#include "PainterPlayer.h"

REGISTER(PainterAI)

void PainterAI::InitializeAI()
{
    InLevel::InitializeAI();
    m_Place = New<SceneObject>("Place", &PainterSceneContext->transform())->transform();
}

float PainterAI::PaintingTime(Vector3 target) const
{
    constexpr float untilItRuns = .3f, wholeTurn = 360; // seconds, degrees
    const RotateMoveRules& rules = *PainterSceneContext->PainterRules();
    const float angle = AngleTo(target), turn = angle < 0 ? angle + wholeTurn : angle;
    const float speed = rules.PlayerAcceleration / rules.RigidbodyDrag;
    return turn / rules.RotateSpeed + untilItRuns + glm::distance(target, Player->transform().Position()) / speed;
}

// Rates a target by the metres of fresh paint that it brings per second, with some random variation.
void PainterAI::Consider(Choice& best, Transform& place, Vector3 at, float metres) const
{
    constexpr float mood = .25f;
    const float worth = metres / PaintingTime(at) * Random::game.Range(1 - mood, 1 + mood);
    if (worth > best.worth)
        best = {place, at, worth};
}

Ref<Transform> PainterAI::FindPointOfInterest()
{
    Choice best;
    for (const Ref<PaintReceiver>& ground : PainterSceneContext->SpecificGameState()->PaintingGrounds())
        LookAround(*ground, best);
    if (best.place) // move the marker to the best position on the floor
        m_Place->SetPosition(best.at);
    for (const AIInterest& interest : Player->IsHoldingItem() ? Personality.PrimaryInterestsHolding : Personality.PrimaryInterests)
        for (const Ref<Collider>& thing : FindInterest(interest))
            Consider(best, thing->transform(), thing->transform().Position(), interest.InterestBoost.RandomValue());
    return best.place;
}

// Considers a grid of positions on the ground. Each is worth that part of the way to it which is not in the player's colour yet.
void PainterAI::LookAround(PaintReceiver& ground, Choice& best) const
{
    constexpr int rows = 5;
    const Vector3 here = Player->transform().Position();
    RayHit below;
    if (!Physics::CastRayAt(*ground.object->Get<Collider>(), here + Up, -Up, below))
        return;
    for (int i = 0; i < rows * rows; ++i) {
        const Vector2 uv = (Vector2(i % rows, i / rows) + .5f) / static_cast<float>(rows);
        const float fresh = ground.ShareWithoutColor(Player->avatarInfo->PaintColor(), below.textureCoordinate, uv);
        if (const auto place = ground.UVToWorldPosition(uv))
            Consider(best, *m_Place, place->position, glm::distance(place->position, here) * fresh);
    }
}
