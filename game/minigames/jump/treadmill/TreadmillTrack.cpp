#include "TreadmillTrack.h"
#include "game/fx/ParticleHelper.h"

REGISTER(TreadmillTrackDirector)
REGISTER(TreadmillBelt)
REGISTER(TreadmillObjectMover)
REGISTER(TreadmillObjectDestroyer)
REGISTER(TreadmillGravityEnabler)
REGISTER(TreadmillFarScale)
REGISTER(TreadmillShadow)

// Spawning

void TreadmillTrackDirector::StartLevel()
{
    LevelController->StartLevel({this, &TreadmillTrackDirector::Spawn}, {this, &TreadmillTrackDirector::LevelComplete});
}

void TreadmillTrackDirector::Spawn(int laneIdx, Ref<SceneObject> thing)
{
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "Spawner " + std::to_string(laneIdx), .Prefab = thing});
}

void TreadmillTrackDirector::LevelComplete() { D::GameLog("LevelComplete"); }

// Movement

void TreadmillBelt::OnPhysicsStep()
{
    constexpr float yields = 4; // share of the missing speed that it gains per second
    const bool runs = TreadmillSceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY);
    m_Now += ((runs ? m_Speed : 0) - m_Now) * yields * Time::delta;
    for (const Ref<SceneObject> piece : object->Children()) {
        Vector3 place = piece->transform().LocalPosition();
        place.z -= m_Now * Time::delta;
        if (place.z < m_End)
            place.z += m_Length;
        piece->transform().SetLocalPosition(place);
    }
}

void TreadmillObjectMover::OnEnable()
{
    constexpr float firstLane = -2.9f, apart = 2.2f; // metres
    m_Now = currentMovement;
    m_Step = frameDisplacement;
    m_timeSinceEnable = Time::game;
    m_Start = transform().Position();
    ghostEndPos = firstLane + apart * Random::game.Range(0, 4);
}

void TreadmillObjectMover::MoveTo(Vector3 position)
{
    if (const Ref<RigidBody> body = cachedRigidbody())
        body->SetPosition(position);
    else
        transform().SetPosition(position);
}

bool TreadmillObjectMover::IsOverItsLane(float x) const
{
    constexpr float near = .15f; // metres
    return std::abs(x - ghostEndPos) < near;
}

void TreadmillObjectMover::OnPhysicsStep()
{
    constexpr float dives = 18, divesWith = .2f; // metres in front of the runners; metres per physics step, as fast as the belt
    const auto elapsed = static_cast<float>(Time::game - m_timeSinceEnable);
    Vector3 place = transform().Position() + (InLocalSpace ? transform().Rotation() * m_Step : m_Step);
    switch (m_Now) {
    case Movement::None:
        return;
    case Movement::Linear:
        break;
    case Movement::VerticalOscillation:
        if (!m_canMoveForwardWhileOscillating)
            place = transform().Position();
        place.y = m_Start.y + amplitudeVertical * std::sin(speedVertical * elapsed);
        break;
    case Movement::HorizontalOscillation:
        place.x += amplitudeHorizontal * std::sin(speedHorizontal * elapsed);
        if (place.z < dives && IsOverItsLane(place.x)) {
            place.x = ghostEndPos;
            m_Step.z = -divesWith;
            m_Now = Movement::Linear;
        }
    }
    MoveTo(place);
}

// Removal

void TreadmillObjectDestroyer::Touch(const Collider& other)
{
    SceneObject& thing = *other.object;
    if (!IsEnabled() || thing.tag != m_Tag)
        return;
    const auto effect =
        TreadmillSceneContext ? TreadmillSceneContext->TreadmillRules()->ObstacleDestroyParticles : ParticleList::ParticleSystems::NONE;
    const Vector3 place = thing.transform().Position();
    if (effect != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(effect, place, ParticleHelper::ToCamera(place));
    RemoveFromTrack(thing);
}

void TreadmillGravityEnabler::OnTriggerEnter(Collider& other)
{
    const Ref<RigidBody> body = other.object->tag == "TreadmillObstacle" ? other.object->InParents<RigidBody>() : nullptr;
    if (!body)
        return;
    body->kinematic = false;
    body->usesGravity = true;
}

// Appearance

void TreadmillFarScale::OnFirstFrame()
{
    m_Size = transform().LocalScale();
    OnFrame();
}

void TreadmillFarScale::OnFrame() { transform().SetLocalScale(m_Size * (1.f + m_Growth * std::max(0.f, transform().Position().z))); }

void TreadmillShadow::OnAfterFrame()
{
    const Vector3 above = object->Parent()->transform().Position();
    transform().SetPosition({above.x, m_TreadmillYPos, above.z});
}
