#include "TugNTugBallForce.h"
#include "engine/physics/Physics.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/Extensions.h"
#include "TugNTugBall.h"
#include "TugNTugCoopObject.h"

REGISTER(TugNTugBallForce)
REGISTER(TugNTugBallLooks)

// The launch

void TugNTugBallForce::OnEnable()
{
    Stop();
    object->Get<Collider>()->SetEnabled(false);
    StartRoutine(LaunchCR());
}

static Ref<TugNTugCoopObject> Extreme(const std::vector<Ref<TugNTugCoopObject>>& all, Vector3 place, bool farthest)
{
    if (all.empty())
        return {};
    const auto distance = [&](const Ref<TugNTugCoopObject>& shared) { return glm::distance(shared->transform().Position(), place); };
    const auto nearer = [&](const auto& one, const auto& other) { return distance(one) < distance(other); };
    return farthest ? *std::max_element(all.begin(), all.end(), nearer) : *std::min_element(all.begin(), all.end(), nearer);
}

Vector3 TugNTugBallForce::LaunchDirection() const
{
    // Metres of difference up to which both objects count as equally far away. Then the direction is random, or the same team would always
    // be attacked first.
    constexpr float asFar = .1f;
    const auto& shared = tugNTugSceneContext->TugNTugCoopObjects();
    const Vector3 place = transform().Position(), toFarthest = Extreme(shared, place, true)->transform().Position() - place,
                  toNearest = Extreme(shared, place, false)->transform().Position() - place;
    if (glm::length(toFarthest) - glm::length(toNearest) >= asFar)
        return toFarthest;
    const TugNTugRules& rules = *tugNTugSceneContext->TugNTugRules();
    const auto along = [](float least, float most) { return Random::game.Range(least, most) * (Random::game.Range(0, 2) ? 1.f : -1.f); };
    return {along(rules.ForceDirectionMin.x, rules.ForceDirectionMax.x), 0, along(rules.ForceDirectionMin.z, rules.ForceDirectionMax.z)};
}

Routine TugNTugBallForce::LaunchCR()
{
    const Ref<TugNTugRules> rules = tugNTugSceneContext->TugNTugRules();
    co_await Seconds(rules->BallForceDelay);
    transform().SetParent(tugNTugSceneContext->transform());
    const Ref<Collider> own = object->Get<Collider>();
    own->SetEnabled(true);

    const auto serving = Extreme(tugNTugSceneContext->TugNTugCoopObjects(), transform().Position(), false);
    const std::vector<Ref<Collider>> shield = serving->Body()->object->AllInChildren<Collider>();
    const auto pass = [&](bool through) {
        for (const Ref<Collider>& part : shield)
            if (part)
                Physics::IgnorePair(*own, *part, through);
    };
    pass(true);
    Launch(LaunchDirection());
    co_await Seconds(.1f);
    pass(false);
}

// Appearance

void TugNTugBallLooks::OnCreate()
{
    BRGameObject::OnCreate();
    if (m_Flame)
        m_WholeFlame = m_Flame->LocalScale();
}

void TugNTugBallLooks::OnContactStart(const Contact& contact)
{
    const float speed = std::abs(glm::dot(contact.relativeVelocity, contact.points.front().normal));
    m_Stretch.speed -= 2 + speed * .6f;
    AudioHelper::PlayAudio(contact.body ? m_HitSound : AudioList::Sounds::GEN_BALL_WALL);
    m_FlameLength = 0; // otherwise, the flame would begin behind the object that the ball has hit
}

void TugNTugBallLooks::OnFrame()
{
    const float speed = cachedRigidbody()->kinematic ? 0 : glm::length(cachedRigidbody()->Velocity());
    constexpr float stretch = .012f; // for each metre a second
    m_Stretch.Advance(Time::delta, speed * stretch);
    const float along = std::clamp(1 + m_Stretch.value, .55f, 1.5f), across = 1 / std::sqrt(along);
    m_Body->SetLocalScale({across, across, along});
    m_Turned += speed * Time::delta / m_Radius * 180 / Pi;
    m_Rolling->SetLocalRotation(Euler(m_Turned, 0, 0));
    if (m_Flame)
        Burn();
}

void TugNTugBallLooks::Burn()
{
    constexpr float grows = 2.4f; // full lengths per second
    const bool burns = object->Get<TugNTugBall>()->IsPoweredUp();
    m_FlameLength = burns ? std::min(1.f, m_FlameLength + Time::delta * grows) : 0;
    m_Flame->object->SetActive(burns);
    m_Flame->SetLocalScale(m_WholeFlame * Vector3(1, 1, std::max(.05f, m_FlameLength)));
}
