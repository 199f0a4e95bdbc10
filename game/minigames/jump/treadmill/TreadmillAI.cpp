#include "TreadmillAI.h"
#include "game/foundation/Extensions.h"
#include "TreadmillItems.h"

REGISTER(TreadmillAI)

Routine TreadmillAI::RandomPressActionButton()
{
    constexpr float gone = .6f;                           // seconds until an overlooked object has passed
    const float attention = Random::game.Range(.7f, 1.f); // share of the objects that it notices
    for (;;) {
        if (Runner().Landed && m_ClientState->ActionButtonInteractable)
            if (const int level = ChooseLevel(); level >= 0) {
                if (Random::game.Value() < attention)
                    co_await DoJump(level);
                else
                    co_await Seconds(gone);
            }
        if (scanFrequency > 0)
            co_await Seconds(1.f / scanFrequency);
        else
            co_await NextFrame();
    }
}

auto TreadmillAI::LookAlong(float height) const -> EItemType
{
    const auto has = [](const std::vector<std::string>& tags, const std::string& tag) {
        return std::ranges::find(tags, tag) != tags.end();
    };
    for (const RayHit& hit : Physics::CastRayAll(Player->MovableRoot()->Position() + Up * height, Forward, checkRayLength)) {
        const std::string& tag = hit.collider->object->tag;
        if (has(pickupTags, tag))
            return hit.collider->object->Get<TreadmillTimedForceApplier>() ? EItemType::Trampoline : EItemType::Pickup;
        if (has(avoidTags, tag))
            return EItemType::Avoid;
    }
    return EItemType::Nothing;
}

int TreadmillAI::ChooseLevel() const
{
    std::vector<int> bananas;
    int highestObstacle = -1;
    bool isBlocked = false;
    for (int level = 0; level < levels; ++level) {
        const EItemType item = LookAlong(lowest + level * levelYSeparation);
        if (item == EItemType::Trampoline) // a trampoline throws the runner higher than any jump
            return -1;
        if (item == EItemType::Pickup)
            bananas.push_back(level);
        if (item == EItemType::Avoid) {
            highestObstacle = level;
            isBlocked |= level == 0;
        }
    }
    if (!bananas.empty()) { // the runner collects those on the belt without jumping
        const int banana = RandomOf(bananas);
        return banana > 0 ? banana : -1;
    }
    return isBlocked ? highestObstacle : -1;
}

Routine TreadmillAI::DoJump(int level)
{
    co_await Seconds(jumpRandomDelay.RandomValue());
    const bool isDouble = level >= levelForDoubleJump - 1;
    if (!isDouble)
        co_await Seconds(singleJumpDelay);
    co_await Press();
    if (isDouble) {
        co_await Seconds(doubleJumpRandomDelay.RandomValue());
        co_await Press();
    }
}

Routine TreadmillAI::Press()
{
    SendActionButtonDown();
    co_await NextFrame();
    SendActionButtonUp();
}
