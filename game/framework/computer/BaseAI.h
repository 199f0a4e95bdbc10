#pragma once
#include "game/foundation/BRFiniteStateMachine.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/net/NetworkEvent.h"
#include "PersonalityNPC.h"

// Plays a character in a phone's place. It sees what the phone would show and presses the same button, so the game cannot tell the
// difference. This one presses at random; each control mechanic has a cleverer one.
class BaseAI : public BRFiniteStateMachine, public IAILevel {
public:
    PersonalityNPC Personality;
    bool CanSeeLowerAILevel = false;
    Ref<ServerPlayer> Player;

    virtual void Initialize(Ref<ServerPlayer> player);
    void SetClientState(Shared<GubboClientState> state);
    bool IsControlledByAI() const; // false: developers play it by keyboard
    void SendActionButtonDown();
    void SendActionButtonUp();

    using BRFiniteStateMachine::ChangeState;
    void ChangeState(EnumValue screen) override; // a phone's screen; those that it does not know are EMPTY to it

    int32_t AILevelValue() const override { return m_AILevel; }
    void SetAILevelValue(int32_t level) override { m_AILevel = level; }
    void RestoreAILevel() override { m_AILevel = m_OriginalAILevel; }

    void OnCreate() override;

protected:
    virtual void InitializeAI() {} // its character is known
    virtual void OnEnterActionButtonState(FSMState* from);
    virtual void OnUpdateActionButtonState();
    virtual void OnExitActionButtonState(FSMState* to);
    virtual Routine RandomPressActionButton();

    Shared<GubboClientState> m_ClientState; // the host's living record
    RoutineHandle m_ActionButtonCoroutine;

private:
    void OnStateUpdate(const RididItateUpdateMessageEvent& event);

    int32_t m_AILevel = 0;

    int32_t m_OriginalAILevel = 0;
    GubboButtonDownMessageEvent m_ButtonDownEvent;
    GubboButtonUpMessageEvent m_ButtonUpEvent;

    CLASS(BaseAI, BRFiniteStateMachine, Personality, m_AILevel, CanSeeLowerAILevel)
};
