#include "InterestAI.h"
#include "engine/physics/Physics.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameRules.h"

REGISTER(InterestAI)

void InterestAI::OnCreate()
{
    BaseAI::OnCreate();
    Inject(sceneContext, *object);
}

void InterestAI::InitializeAI() { Personality = sceneContext->GameRules()->NPCDefaultPersonality; }

// Looking

Vector3 InterestAI::Eyes() const { return Player->Puppet->Pelvis()->transform().Position(); }

// Objects of a lower level are meant for weaker AI players. Those of a higher level are out of reach.
static bool IsForLevel(const SceneObject& thing, const BaseAI& looks)
{
    const Ref<IAILevel> level = thing.InParents<IAILevel>();
    return !level || level->AILevelValue() == looks.AILevelValue() ||
           (looks.CanSeeLowerAILevel && level->AILevelValue() < looks.AILevelValue());
}

std::vector<Ref<Collider>> InterestAI::FindInterest(const AIInterest& interest) const
{
    using enum AIInterest::InterestsMode;
    const bool isByLayer = interest.InterestMode == LAYER || interest.InterestMode == LAYERNONALLOC;
    std::vector<Ref<Collider>> found =
        Physics::CollidersInSphere(Eyes(), interest.InterestRange, isByLayer ? interest.InterestsLayer : LayerMask(AllLayers));
    std::erase_if(found, [&](const Ref<Collider>& thing) {
        if (interest.InterestMode == TAG && (interest.InterestsTag.empty() || thing->object->tag != interest.InterestsTag))
            return true;
        if (interest.InterestMode == PLAYER) {
            const Ref<ServerPlayer> player = thing->object->InParents<ServerPlayer>();
            if (!player || player == Player ||
                (interest.PlayerMode == AIInterest::PlayerType::HoldingSomething && !player->IsHoldingItem()))
                return true;
        }
        return !IsForLevel(*thing->object, *this) || !ExtraInterestCondition(*thing);
    });
    return found;
}

auto InterestAI::CurrentInterests() const -> std::array<const Interests*, 2>
{
    const PersonalityNPC& own = Personality;
    if (own.DifferentInterestWhileHolding && Player->IsHoldingItem())
        return {&own.PrimaryInterestsHolding, &own.SecundaryInterestsHolding};
    return {&own.PrimaryInterests, &own.SecundaryInterests};
}

Ref<Transform> InterestAI::FindPointOfInterest()
{
    struct Candidate {
        Ref<Transform> place;
        float boost;
    };
    std::vector<Candidate> candidates;
    float range = 0;
    for (const Interests* interests : CurrentInterests()) {
        for (const AIInterest& interest : *interests) {
            const std::vector<Ref<Collider>> found = FindInterest(interest);
            if (found.empty())
                continue;
            for (const Ref<Collider>& thing : found)
                candidates.push_back(
                    {thing->transform(), interest.InterestBoost.RandomValue() + Random::game.Range(0.f, m_RandomPreference)});
            range = std::max(range, interest.InterestRange);
            if (!m_ComparesAllInterests)
                break;
        }
        if (!candidates.empty())
            break;
    }

    Ref<Transform> best;
    float lowest = Infinity;
    for (const Candidate& candidate : candidates) {
        const Vector3 way = candidate.place->Position() - Eyes();
        const float score = Angle(Aim(), way) / 180 + glm::length(way) / range - candidate.boost;
        if (score <= lowest) {
            lowest = score;
            best = candidate.place;
        }
    }
    return best;
}

void InterestAI::RefreshInterest()
{
    if (m_Interest && m_Interest->object->IsActive() && Time::game < m_ForgetsAt)
        return;
    m_Interest = FindPointOfInterest();
    m_ForgetsAt = Time::game + Personality.MemoryTime.RandomValue();
}

// Pressing

void InterestAI::OnEnterActionButtonState(FSMState*)
{
    if (IsControlledByAI())
        m_ActionButtonCoroutine = StartRoutine(PressActionButton());
}

Routine InterestAI::PressActionButton()
{
    co_await Seconds(Random::game.Range(.35f, 1.f)); // human players need a moment too
    for (;;) {
        co_await Seconds(Personality.ButtonFrequency.RandomValue());
        if (!m_ClientState->ActionButtonInteractable)
            continue;
        RefreshInterest();
        for (const double since = Time::game; ShouldWait(static_cast<float>(Time::game - since)); RefreshInterest())
            co_await PhysicsStep();
        SendActionButtonDown();
        co_await HoldButton();
        SendActionButtonUp();
        if (m_DelayAfterHoldRelease > 0)
            co_await Seconds(m_DelayAfterHoldRelease);
    }
}

Routine InterestAI::HoldButton() { co_await NextFrame(); }
