#pragma once
#include "game/minigames/jump/HoldJumpPlayer.h"
#include "Scroller.h"

// A runner that climbs, or swims up.
class ScrollerPlayer : public InLevel<HoldJumpPlayer, IScrollerSceneContextInjector> {
public:
    bool Swims() const { return m_Swims; }
    void FlyTo(Vector3 place, float later); // it is carried there and runs on, `later` seconds later than usual

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void PlayerHitByGhost(int32_t ghostMode, Vector3 force) override;
    void PlayRespawnEffect() override;
    void OnPlayerInitialized() override;
    void OnPlayerSpawned() override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;

    void OnPhysicsStep() override;

protected:
    void RunTowardsMiddle() override {} // it runs in the direction that its spawn point faces
    void OnIdleExit(FSMState* to) override;
    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnRespawnExit(FSMState* to) override;
    void OnResultEnter(FSMState* from) override;
    void OnResultUpdate() override;

private:
    void Glide();
    void BlowBubbles();
    void ShowCarrier(bool show);
    void LetAirOut(float way) const;

    bool m_Swims = false;                                     // every press is a swimming stroke
    ValueCurve RespawnCurve = ValueCurve::Linear(0, 0, 1, 1); // progress of the flight back up over time
    Ref<SceneObject> m_RespawnCarrier;                        // the object above its head that carries it back up
    Vector2 m_GhostBounce{3, 7};                              // metres per second: aside and up

    Vector3 m_FliesTo{0};
    float m_FliesLonger = 0;                      // seconds
    Quaternion m_RotationAfterFlight{1, 0, 0, 0}; // its rotation when it runs on after the flight
    Ref<SceneObject> m_currentCarrier;
    double m_BubblesAt = 0;                       // game time
    bool m_HasLanded = false, m_IsAfloat = false; // after the game

    CLASS(ScrollerPlayer, HoldJumpPlayer, m_Swims, RespawnCurve, m_RespawnCarrier, m_GhostBounce)
};
