#include "BaseAI.h"
#include "engine/platform/Input.h"
#include "game/session/FlowManager.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(BaseAI)

static constexpr uint8_t aiButton = 1;

void BaseAI::OnCreate()
{
    m_OriginalAILevel = m_AILevel;
    BREvents::AddListener(this, &BaseAI::OnStateUpdate);
}

void BaseAI::Initialize(Ref<ServerPlayer> player)
{
    Personality.RandomizeSkills();
    CreateState(UIClientStates::EMPTY);
    CreateState(UIClientStates::ACTION_BUTTON, {this, &BaseAI::OnUpdateActionButtonState}, {this, &BaseAI::OnEnterActionButtonState},
                {this, &BaseAI::OnExitActionButtonState});
    Player = player;
    player->AI = this;
    player->SetProps({EAvatarPropId::HEAD_OBJECT_TV});

    m_ButtonDownEvent.PlayerGuid = m_ButtonUpEvent.PlayerGuid = player->Guid();
    m_ButtonDownEvent.Message = Shared<ButtonDownMessage>::Make();
    m_ButtonUpEvent.Message = Shared<ButtonUpMessage>::Make();
    m_ButtonDownEvent.Message->ButtonId = m_ButtonUpEvent.Message->ButtonId = aiButton;
    InitializeAI();
    if (player->ClientState)
        SetClientState(player->ClientState);
}

// The state that a phone would show

void BaseAI::OnStateUpdate(const RididItateUpdateMessageEvent& event)
{
    if (Player && event.PlayerGuid == Player->Guid())
        SetClientState(event.Message);
}

void BaseAI::SetClientState(Shared<GubboClientState> state)
{
    m_ClientState = state;
    ChangeState(state->UIState.Value());
}

void BaseAI::ChangeState(EnumValue screen)
{
    BRFiniteStateMachine::ChangeState(HasState(screen) ? screen : EnumValue(UIClientStates::EMPTY));
}

// The button

bool BaseAI::IsControlledByAI() const
{
    return !FlowManager::Instance() || !FlowManager::Instance()->IsInQuickMode() || TarvoxenSettings::DebugConfig()->ActivateAIInQuickplay;
}

void BaseAI::SendActionButtonDown() { BREvents::Raise(m_ButtonDownEvent); }
void BaseAI::SendActionButtonUp() { BREvents::Raise(m_ButtonUpEvent); }

void BaseAI::OnEnterActionButtonState(FSMState*)
{
    if (IsControlledByAI())
        m_ActionButtonCoroutine = StartRoutine(RandomPressActionButton());
}

void BaseAI::OnExitActionButtonState(FSMState*) { m_ActionButtonCoroutine.Stop(); }

// Lets a developer play up to four players with one keyboard.
void BaseAI::OnUpdateActionButtonState()
{
    static constexpr std::array keys{Key::Q, Key::W, Key::E, Key::R};
    if (IsControlledByAI() || Player->PlayerID < 0 || Player->PlayerID >= static_cast<int>(keys.size()))
        return;
    const Key key = keys[Player->PlayerID];
    if (Input::Down(key))
        SendActionButtonDown();
    if (Input::Up(key))
        SendActionButtonUp();
}

Routine BaseAI::RandomPressActionButton()
{
    for (;;) {
        co_await Seconds(Random::game.Range(1.f, 3.f));
        if (!m_ClientState->ActionButtonInteractable)
            continue;
        SendActionButtonDown();
        co_await Seconds(Random::game.Range(.75f, 3.f));
        SendActionButtonUp();
    }
}
