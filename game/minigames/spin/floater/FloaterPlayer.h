#pragma once
#include "Floater.h"
#include "game/minigames/spin/RotateMovePlayer.h"

// Floats in a rubber ring. In the guard's light it stands like a statue, hands behind its back. A player who swims there is caught.
class FloaterPlayer : public InLevel<RotateMovePlayer, IFloaterSceneContextInjector> {
public:
    enum class EPlayerState { BUSTED = static_cast<int>(ERotatePlayerState::HIGHEST) + 1 }; // until the guard's look ends
    enum class EScoreType { PICKUP_DUCK, BUSTED, PICKUP_BONUS_DUCK };

    bool IsAskedToPress() const override; // false while the guard is awake
    void HitedByCoconut();
    void PlayHappyAudio();

    int32_t GetPointsForScoring(EnumValue scoreType, int32_t points) override;
    void OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects) override;
    FloatingAnnouncementType NegativeScoreAnnouncementType() const override;

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

protected:
    void MoveOnEnter(FSMState* from) override;
    void MoveOnExit(FSMState* to) override;

private:
    Routine BustedOnEnter(FSMState* from);
    void BustedOnExit(FSMState* to);
    void EnableFartingEffect(bool enabled);
    void FaceCamera();
    void StopFacingCamera();
    void BecomeStatue();
    void SighWithRelief();

    Ref<SceneObject> m_BustedSign; // on the water below it, while it is caught
    Ref<SceneObject> m_SafeSign;   // on its ring, while it is a statue and therefore safe
    Ref<SceneObject> m_HiddenDuck; // behind its back, while it is a statue and has points

    std::optional<Quaternion> m_Facing; // rotation of the ape while it is a statue or caught; the ring turns without it
    bool m_WasClose = false;            // it released the button only just before the light came
    double m_SighsFrom = 0;             // game time until which it does not sigh with relief again
    AudioClipHandle m_FartingAudio, m_AudioHandle;

    CLASS(FloaterPlayer, RotateMovePlayer, m_BustedSign, m_SafeSign, m_HiddenDuck)
};
