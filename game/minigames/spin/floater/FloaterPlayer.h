#pragma once
#include "Floater.h"
#include "game/minigames/spin/RotateMovePlayer.h"

// Floats in a rubber ring. In the guard's light it is a statue, hands behind its back; who swims there is caught.
class FloaterPlayer : public InLevel<RotateMovePlayer, IFloaterSceneContextInjector> {
public:
    enum class EPlayerState { BUSTED = static_cast<int>(ERotatePlayerState::HIGHEST) + 1 }; // until the guard looks away
    enum class EScoreType { PICKUP_DUCK, BUSTED, PICKUP_BONUS_DUCK };

    bool IsAskedToPress() const override; // not in the guard's light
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
    void FacePicture();
    void TurnWithRing();
    void BecomeStatue();
    void SighWithRelief();

    Ref<SceneObject> m_BustedSign; // on the water below whoever is caught
    Ref<SceneObject> m_SafeSign;   // on the ring of a statue: nothing happens to it
    Ref<SceneObject> m_HiddenDuck; // behind a thief's back, while the guard looks

    std::optional<Quaternion> m_Facing; // of a statue: only the ring goes on turning
    bool m_WasClose = false;            // it has let go only just before the light came
    double m_SighsFrom = 0;             // game time
    AudioClipHandle m_FartingAudio, m_AudioHandle;

    CLASS(FloaterPlayer, RotateMovePlayer, m_BustedSign, m_SafeSign, m_HiddenDuck)
};
