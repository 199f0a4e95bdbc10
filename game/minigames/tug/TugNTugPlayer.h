#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/players/ServerPlayer.h"
#include "TugNTug.h"

class TugNTugHandle;

// Holds a handle of its team's shared object and moves with it. The player's button pulls the object.
class TugNTugPlayer : public ServerPlayer {
public:
    enum class EPlayerState { IDLE = static_cast<int>(EState::HIGHEST) + 1, ACTION, MOVE };
    enum class AnimationState { WalkRight, WalkLeft, Idle, IdleLeft, IdleRight, Push, PushLeft, PushRight };

    Delegate<TugNTugPlayer&> OnPlayerAttached; // also raised if no handle was free

    Ref<TugNTugHandle> Handle() const { return m_CurrentHandle; }
    bool IsAttached() const { return m_CurrentHandle != nullptr; }
    bool IsRight() const;
    bool IsDisputed() const;
    bool Holds() const;     // as seen on screen: its animator is in a state with the tag "Holds"
    void MoveInDirection(); // called when a press has changed the shared object's movement
    void Release();         // stops pulling for good, and hides its button
    void SetAnimationState(AnimationState state);
    void TakeHold();                                          // ends cheering and wailing
    void ShowFeelings(const std::string& animation) override; // lasts until TakeHold(), whatever its button does
    bool ShowsFeelings() const { return m_ShowsFeelings; }
    void HitFromBehind(); // by a ball
    void InitiateFreeze() override;
    void OnFreezeDisabled() override { TakeHold(); }

    void OnPlayerButtonDownEvent(uint8_t buttonId) override;
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;
    void OnPlayerInitialized() override;
    void OnPlayerSpawned() override;
    void ChangeToDefaultState() override;
    void ShowScoreAnnouncement(EnumValue scoreType, const Transform& where, int32_t points, bool bonusPeriod, bool extraMultiplier,
                               Color color) override; // once for each team, at the handle of its main player

    void OnCreate() override;
    void OnFrame() override;

protected:
    virtual Routine DelayedAttach();
    virtual void PostInitialization() {}
    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnDespawnEnter(FSMState* from) override;

private:
    Routine IdleOnEnter(FSMState* from);
    Ref<TugNTugHandle> FindHandle() const;
    bool Taps() const;
    void ShowNextAnimation();

    Ref<SceneObject> m_PlayerIndicatorPrefab; // floats above the player in the player's colour; may be null

    Ref<TugNTugHandle> m_CurrentHandle;
    Ref<SceneObject> m_PlayerIndicatorInstance;
    double m_TapStart = -10; // game time
    std::optional<AnimationState> m_NextAnimation;
    bool m_ShowsFeelings = false;
    double m_LastHeld = 0;     // game time
    double m_StrainsUntil = 0; // game time: it shows strain long enough to be seen, even if the dispute ends sooner

    CLASS(TugNTugPlayer, ServerPlayer, m_PlayerIndicatorPrefab)
};

// The puppet of an ape that holds a handle. On respawn it is placed at the handle, with kinematic bodies that follow the animation.
class TugNTugPuppetBehaviour : public BasePuppetBehaviour {
protected:
    Routine RespawnOnEnterCR(FSMState* from) override;

    CLASS(TugNTugPuppetBehaviour, BasePuppetBehaviour)
};
