#pragma once
#include "game/foundation/SpringValue.h"
#include "TugNTug.h"

struct OnPlayerPointsChangedEvent;

// A spectator behind the wall, or eyes in the floor: watches the nearest flying object, and hops when the score changes.
class TugNTugOnlooker : public BRGameObject {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnPoints(const OnPlayerPointsChangedEvent&);
    void LookAfterBall();

    bool m_Hops = true; // false for eyes in the floor

    SpringValue m_Height{180, 9}; // metres above its resting position

    CLASS(TugNTugOnlooker, BRGameObject, m_Hops)
};
