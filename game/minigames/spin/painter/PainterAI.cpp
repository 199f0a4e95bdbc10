#include "PainterAI.h"
#include "engine/physics/Physics.h"
#include "PainterGameState.h"
#include "PainterPlayer.h"

REGISTER(PainterAI)

float PainterAI::PaintingTime(Vector3 target) const
{
    constexpr float untilItRuns = .3f, wholeTurn = 360; // seconds, degrees
    const RotateMoveRules& rules = *PainterSceneContext->PainterRules();
    const float angle = AngleTo(target), turn = angle < 0 ? angle + wholeTurn : angle;
    const float speed = rules.PlayerAcceleration / rules.RigidbodyDrag;
    return turn / rules.RotateSpeed + untilItRuns + glm::distance(target, Player->transform().Position()) / speed;
}

Ref<Transform> PainterAI::FindPointOfInterest()
{
    constexpr float mood = .25f; // how much better or worse things may seem to it
    const Vector3 here = Player->transform().Position();
    const Color own = Player->avatarInfo->PaintColor();
    float best = 0;
    const auto isBest = [&](Vector3 place, float metres) {
        const float worth = metres / PaintingTime(place) * Random::game.Range(1 - mood, 1 + mood);
        return worth > best ? (best = worth, true) : false;
    };

    Ref<Transform> found;
    for (const Ref<PaintReceiver>& ground : PainterSceneContext->SpecificGameState()->PaintingGrounds()) {
        RayHit below;
        if (!Physics::CastRayAt(*ground->object->Get<Collider>(), here + Up, -Up, below))
            continue;
        constexpr int rows = 5;
        for (int i = 0; i < rows * rows; ++i) {
            const Vector2 uv = (Vector2(i % rows, i / rows) + .5f) / static_cast<float>(rows);
            const auto place = ground->UVToWorldPosition(uv);
            if (!place || !isBest(place->position,
                                  glm::distance(place->position, here) * ground->ShareWithoutColor(own, below.textureCoordinate, uv)))
                continue;
            if (!m_Place)
                m_Place = New<SceneObject>("Place", &PainterSceneContext->transform())->transform();
            m_Place->SetPosition(place->position);
            found = m_Place;
        }
    }
    const std::vector<AIInterest>& interests = Player->IsHoldingItem() ? Personality.PrimaryInterestsHolding : Personality.PrimaryInterests;
    for (const AIInterest& interest : interests)
        for (const Ref<Collider>& thing : FindInterest(interest))
            if (isBest(thing->transform().Position(), interest.InterestBoost.RandomValue()))
                found = thing->transform();
    return found;
}
