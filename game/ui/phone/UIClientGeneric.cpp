#include "UIClientGeneric.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"
#include "game/net/GubboNetworking.h"
#include "game/platform/Vibration.h"

REGISTER(UIClientGeneric)

// Returns the name of a state whose number came from the network.
static std::string ScreenName(int number)
{
    for (const EnumValue name :
         {EnumValue(static_cast<UIClientStates>(number)), EnumValue(static_cast<GubboClientState::EClientUIState>(number))})
        if (!name.Name().empty())
            return std::string(name.Name());
    return std::to_string(number);
}

void UIClientGeneric::OnCreate()
{
    BRFiniteStateMachine::OnCreate();
    Inject(clientSceneContext, *object);
    if (!m_Setting) {
        D::UIError("Missing settings for CLIENT UI!");
        object->SetActive(false);
    }
    BREvents::AddListener(this, &UIClientGeneric::OnVibrateMessage);
    Vibration::Instance(); // create it now: during shutdown no new instance is created
}

void UIClientGeneric::OnFirstFrame()
{
    const int overlays = m_BeforeOverlays->transform().SiblingIndex();
    m_ActionButtonPanel->SetActive(false);
    m_ActionButtonWidget->object->SetActive(false);
    if (m_Setting->ButtonTexture2D)
        m_ActionButtonWidget->SetTextureForButton(m_Setting->ButtonTexture2D);

    m_ClientRemoteControlHolder->transform().SetSiblingIndex(overlays - 1);
    m_ClientControl = Instantiate(m_ClientControlPrefab, m_ClientRemoteControlHolder->transform())->Get<ClientControlUI>();
    m_ClientControl->object->SetActive(false);
    if (m_Setting->SpecificUIPrefab) {
        m_SpecificClientUI =
            Instantiate(m_Setting->SpecificUIPrefab, m_SpecificClientUIContainer->transform())->Get<UIClientGameSpecific>();
        m_SpecificClientUI->GenericUI = this;
    }
    CreateStates();
}

static void ShowPicture(const Transform& message, std::string_view shown)
{
    for (const std::string_view picture : {"Won", "Lost"})
        FindRecursive(message, picture)->object->SetActive(picture == shown);
}

void UIClientGeneric::CreateStates()
{
    using States = UIClientStates;
    const auto shows = [](Ref<SceneObject> shown, bool show) { return Change([=](FSMState*) { shown->SetActive(show); }); };
    const Change hideMessage = shows(m_MessageText->object, false);
    CreateState(States::EMPTY);
    CreateState(States::LOOK_AT_TV, {}, shows(m_LookAtTVScreenOverlay, true), shows(m_LookAtTVScreenOverlay, false));
    CreateState(States::WAIT_FOR_OTHER_PLAYERS, {}, shows(m_WaitForOtherPlayersOverlay, true), shows(m_WaitForOtherPlayersOverlay, false));
    CreateState(States::ACTION_BUTTON, {this, &UIClientGeneric::OnUpdateActionButton}, {this, &UIClientGeneric::OnEnterActionButton},
                {this, &UIClientGeneric::OnExitActionButton});
    const auto showMessage = [this](const std::string& text, const char* otherwise, const char* picture) {
        ShowPicture(m_MessageText->transform(), picture);
        ShowMessage(text, otherwise);
    };
    CreateState(
        States::WIN_GAME, {}, [=, this](FSMState*) { showMessage(m_Setting->WinGameText, "You won the game.", "Won"); }, hideMessage);
    CreateState(
        States::LOSE_GAME, {}, [=, this](FSMState*) { showMessage(m_Setting->LostGameText, "You lost the game.", "Lost"); }, hideMessage);
    CreateState(States::SERVER_SELECT, {}, {this, &UIClientGeneric::OnEnterServerSelectState}, [this](FSMState*) {
        TintPlayerColoredElements();
        m_ServerSelectPanel->SetActive(false);
    });
}

void UIClientGeneric::OnStartLevel()
{
    if (!CurrentState() || IsInState(UIClientStates::EMPTY))
        ChangeState(UIClientStates::SERVER_SELECT);
}

void UIClientGeneric::ShowMessage(const std::string& text, const char* otherwise)
{
    m_MessageText->SetText(text.empty() ? otherwise : text);
    m_MessageText->object->SetActive(true);
}

void UIClientGeneric::OnEnterServerSelectState(FSMState*) { m_ServerSelectPanel->SetActive(true); }

void UIClientGeneric::SetClientState(Shared<GubboClientState> clientState)
{
    D::CoreLogFormat("SetClientState - UIState: {0}", ScreenName(clientState->UIState.Number()));
    m_ClientState = clientState;
    if (m_SpecificClientUI)
        m_SpecificClientUI->SetClientState(clientState);
    ChangeState(clientState->UIState.Value());
    m_ActionButtonWidget->SetButtonInteractable(clientState->ActionButtonInteractable);
    if (IsInState(UIClientStates::ACTION_BUTTON) && WantsAttention() && !m_ActionButtonWidget->HasShownGlow()) {
        Vibration::Instance()->VibrateDefault();
        m_ActionButtonWidget->ShowGlow(true);
    }
}

void UIClientGeneric::ChangeState(EnumValue state)
{
    const auto known = [&](const BRFiniteStateMachine& machine) { return machine.HasState(state) ? state : UIClientStates::EMPTY; };
    BRFiniteStateMachine::ChangeState(known(*this));
    if (m_SpecificClientUI)
        m_SpecificClientUI->ChangeState(known(*m_SpecificClientUI));
}

void UIClientGeneric::SetConnectionOverlayVisible(bool visible)
{
    D::UILog(visible ? "Showing reconnection ovelay!" : "Hiding reconnection ovelay!");
    m_ReconnectOverlay->SetActive(visible);
    BringToFront(m_ReconnectOverlay);
}

void UIClientGeneric::TintPlayerColoredElements()
{
    const Ref<PlayerData> player = PlayerData::LocalData();
    ApplyPlayerColors(player, *object, true);
    m_ActionButtonWidget->TintIfDisabled();
}

std::string UIClientGeneric::GetPlayerGuidFromIndex(size_t playerIdx) const
{
    const std::vector<std::string>& guids = *m_ClientState->OrderedPlayersGuids;
    return playerIdx < guids.size() ? guids[playerIdx] : "";
}

void UIClientGeneric::OnVibrateMessage(const VibrateMessageEvent& event)
{
    const VibrateMessage& message = *event.Message;
    const Ref<Vibration> vibration = Vibration::Instance();
    if (message.Duration == EVibrationDurations::DEFAULT)
        vibration->VibrateDefault();
    else if (!message.Pattern.empty())
        vibration->Vibrate(message.Pattern, -1);
    else
        vibration->Vibrate(message.Duration);
}

// The big button

bool UIClientGeneric::WantsAttention() const { return m_ClientState->ActionButtonInteractable && m_ClientState->ActionButtonDoAttract; }

void UIClientGeneric::OnEnterActionButton(FSMState*)
{
    m_ActionButtonPanel->SetActive(true);
    m_ActionButtonWidget->object->SetActive(true);
    if (!m_ClientState) // opened directly by a developer
        return;
    m_ActionButtonWidget->SetButtonInteractable(m_ClientState->ActionButtonInteractable);
    m_ActionButtonWidget->VibrateWhilePressing = IsInHoldGame();
    if (WantsAttention() && GetUsersAttentionWhenControlsAreEnabled) {
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_NOTIFICATION);
        Vibration::Instance()->Vibrate(EVibrationDurations::MEDIUM);
    }
    ShowActionText();
}

void UIClientGeneric::OnUpdateActionButton()
{
    if (m_ClientState && m_ClientState->ShouldShowTapText != m_PreviousShowTap)
        UpdateTapOrHoldText();
}

void UIClientGeneric::OnExitActionButton(FSMState*)
{
    m_ActionButtonWidget->object->SetActive(false);
    m_ActionTextLoc->object->SetActive(false);
    m_ActionTextMoreLoc->object->SetActive(false);
    m_ActionButtonPanel->SetActive(false);
}

void UIClientGeneric::ShowActionText()
{
    const std::string wanted = m_ClientState->ActionButtonText.value_or(""), text = wanted.empty() ? GetActionInstructionText() : wanted;
    if (!text.empty()) {
        m_ActionTextLoc->SetText(text);
        m_ActionTextLoc->object->SetActive(true);
        const std::string more = text + "_MORE";
        if (wanted.empty() && BriLoc::Instance().Data().ContainsKey(more)) {
            m_ActionTextMoreLoc->SetText(more);
            m_ActionTextMoreLoc->object->SetActive(true);
        }
    }
    UpdateTapOrHoldText();
}

void UIClientGeneric::UpdateTapOrHoldText()
{
    m_PreviousShowTap = m_ClientState->ShouldShowTapText;
    if (m_ActionButtonLoc->object->IsActive())
        m_ActionButtonLoc->SetText(m_PreviousShowTap ? "CLIENT_CONTROLS_TAP" : "CLIENT_CONTROLS_HOLD");
}

std::string UIClientGeneric::GetActionInstructionText() const
{
    switch (static_cast<ECoreMechanic>(m_ClientState->CurrentGameMechanic)) {
    case ECoreMechanic::GolfShooting:
        return "CLIENT_CONTROLS_LAUNCHER";
    case ECoreMechanic::Rotate:
        return "CLIENT_CONTROLS_ROTNMOVE";
    case ECoreMechanic::Turn:
        return "CLIENT_CONTROLS_TURN";
    case ECoreMechanic::Wobble:
        return "CLIENT_CONTROLS_WOBBLE";
    case ECoreMechanic::RunNJump:
        return "CLIENT_CONTROLS_RUNNJUMP";
    case ECoreMechanic::Swing:
        return "CLIENT_CONTROLS_SWING";
    case ECoreMechanic::TugNTug:
        return "CLIENT_CONTROLS_TUG";
    default:
        return "";
    }
}

bool UIClientGeneric::IsInHoldGame() const
{
    switch (static_cast<ECoreMechanic>(m_ClientState->CurrentGameMechanic)) {
    case ECoreMechanic::GolfShooting:
    case ECoreMechanic::Rotate:
    case ECoreMechanic::Turn:
    case ECoreMechanic::Swing:
        return true;
    default:
        return false;
    }
}
