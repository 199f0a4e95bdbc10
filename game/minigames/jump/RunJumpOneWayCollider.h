#pragma once
#include "game/level/hazards/OneWayCollider.h"

// A one-way platform: solid only for runners above it. Its trigger reaches around the platform, so that it detects runners before they
// touch the platform.
class RunJumpOneWayCollider : public OneWayCollider {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    bool IsRunner(const Collider& other) const;
    float HeightAbove(const Collider& other) const;

    CLASS(RunJumpOneWayCollider, OneWayCollider)
};
