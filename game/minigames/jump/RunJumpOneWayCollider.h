#pragma once
#include "game/level/hazards/OneWayCollider.h"

// A shelf of runners: solid for whoever is above it, and for nobody else. Its trigger reaches around the shelf, so that it meets them
// first.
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
