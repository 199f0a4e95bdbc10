#pragma once
#include "game/foundation/SpringValue.h"
#include "TugOut.h"

// Sits on a shield, looks after the nearest ball, and hops when both pull.
class TugOutFriend : public BRGameObject {
public:
    void OnCreate() override { BREvents::AddListener(this, &TugOutFriend::OnDisputed); }
    void OnFrame() override;

private:
    void OnDisputed(const TugNTugCoopDisputedStart& event);
    void LookAfterBall();

    SpringValue m_Height{180, 9}; // metres over the shield

    CLASS(TugOutFriend, BRGameObject)
};
