#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/players/ServerPlayer.h"
#include "TugNTug.h"

class TugNTugHandle;

// Holds a grip of its team's shared object and goes where that goes; its button pulls.
class TugNTugPlayer : public ServerPlayer {
public:
    enum class EPlayerState { IDLE = static_cast<int>(EState::HIGHEST) + 1, ACTION, MOVE };
    enum class AnimationState { WalkRight, WalkLeft, Idle, IdleLeft, IdleRight, Push, PushLeft, PushRight };

    Delegate<TugNTugPlayer&> OnPlayerAttached; // or there was no grip left

    Ref<TugNTugHandle> Handle() const { return m_CurrentHandle; }
    bool IsAttached() const { return m_CurrentHandle != nullptr; }
    bool IsRight() const;
    bool IsDisputed() const;
    bool Holds() const;     // what one sees: its animator is in a state with that tag
    void MoveInDirection(); // a press has changed the shared object
    void Release();         // it lets go for good: its button is gone too
    void SetAnimationState(AnimationState state);
    void TakeHold();                                          // ends cheering and wailing
    void ShowFeelings(const std::string& animation) override; // until it takes hold again, whatever its button does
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
                               Color color) override; // once for a team, at its grip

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

    Ref<SceneObject> m_PlayerIndicatorPrefab; // floats over it in its colour; none: nothing does

    Ref<TugNTugHandle> m_CurrentHandle;
    Ref<SceneObject> m_PlayerIndicatorInstance;
    double m_TapStart = -10; // game time
    std::optional<AnimationState> m_NextAnimation;
    bool m_ShowsFeelings = false;
    double m_LastHeld = 0;     // game time
    double m_StrainsUntil = 0; // game time: a quarrel is over sooner than anybody can see it

    CLASS(TugNTugPlayer, ServerPlayer, m_PlayerIndicatorPrefab)
};

// An ape that holds a grip stands where that is, with its bodies following.
class TugNTugPuppetBehaviour : public BasePuppetBehaviour {
protected:
    Routine RespawnOnEnterCR(FSMState* from) override;

    CLASS(TugNTugPuppetBehaviour, BasePuppetBehaviour)
};
