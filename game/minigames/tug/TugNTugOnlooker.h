#pragma once
#include "game/foundation/SpringValue.h"
#include "TugNTug.h"

struct OnPlayerPointsChangedEvent;

// Watches from behind the wall, or out of the floor: looks after what flies nearest to it, and hops when somebody scores.
class TugNTugOnlooker : public BRGameObject {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnPoints(const OnPlayerPointsChangedEvent&);
    void LookAfterBall();

    bool m_Hops = true; // eyes in the floor only look

    SpringValue m_Height{180, 9}; // metres over its place

    CLASS(TugNTugOnlooker, BRGameObject, m_Hops)
};
