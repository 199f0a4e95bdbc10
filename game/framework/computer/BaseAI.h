#pragma once
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/net/NetworkEvent.h"
#include "PersonalityNPC.h"

// Plays a character in place of a phone. It reads the same client state as the phone and sends the same button events, so the game cannot
// tell the difference. This base class presses at random; each control mechanic has a cleverer AI.
class BaseAI : public BRFiniteStateMachine, public IAILevel {
public:
    PersonalityNPC Personality;
    bool CanSeeLowerAILevel = false;
    Ref<ServerPlayer> Player;

    virtual void Initialize(Ref<ServerPlayer> player);
    void SetClientState(Shared<GubboClientState> state);
    bool IsControlledByAI() const; // false: developers control the character by keyboard
    void SendActionButtonDown();
    void SendActionButtonUp();

    using BRFiniteStateMachine::ChangeState;
    void ChangeState(EnumValue screen) override; // a screen of the phone; screens without a state here become EMPTY

    int32_t AILevelValue() const override { return m_AILevel; }
    void SetAILevelValue(int32_t level) override { m_AILevel = level; }
    void RestoreAILevel() override { m_AILevel = m_OriginalAILevel; }

    void OnCreate() override;

protected:
    virtual void InitializeAI() {} // called once `Player` is set
    virtual void OnEnterActionButtonState(FSMState* from);
    virtual void OnUpdateActionButtonState();
    virtual void OnExitActionButtonState(FSMState* to);
    virtual Routine RandomPressActionButton();

    Shared<GubboClientState> m_ClientState; // the host's own record, not a copy: always up to date
    RoutineHandle m_ActionButtonCoroutine;

private:
    void OnStateUpdate(const RididItateUpdateMessageEvent& event);

    int32_t m_AILevel = 0;

    int32_t m_OriginalAILevel = 0;
    GubboButtonDownMessageEvent m_ButtonDownEvent;
    GubboButtonUpMessageEvent m_ButtonUpEvent;

    CLASS(BaseAI, BRFiniteStateMachine, Personality, m_AILevel, CanSeeLowerAILevel)
};
