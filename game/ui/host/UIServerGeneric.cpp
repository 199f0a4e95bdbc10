#include "UIServerGeneric.h"
#include "engine/animation/Controller.h"
#include "engine/data/Resources.h"
#include "engine/ui/Fades.h"
#include "game/debug/DebugControls.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/D.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/launch/GolfShootingPlayer.h"
#include "game/session/FlowManager.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(UIServerSettings)
REGISTER(UIServerGeneric)
REGISTER(UIServerGameSpecific)
REGISTER(UIServerFactory)

const TutorialAnimationSetup* UIServerSettings::GetTutorialAnimation(const std::string& key) const
{
    const auto found = std::ranges::find(m_TutorialAnimations, key, &TutorialAnimationSetup::Identifier);
    if (found != m_TutorialAnimations.end())
        return &*found;
    D::GameError("Tutorial animation with key: " + key + " does not exist!");
    return nullptr;
}

void UIServerFactory::OnCreate()
{
    if (s_Instance) {
        Log::Write(LogKind::Warning, "UIServerFactory already exists... Deleting...", this);
        return Destroy(object);
    }
    s_Instance = this;
}

Ref<UIServerGeneric> UIServerFactory::InstantiateServerUI(Ref<Transform> parent)
{
    const auto interface = Instantiate(m_ServerUI->object, parent)->Get<UIServerGeneric>();
    interface->transform().SetPosition(Vector3(0));
    return interface;
}

// Creation

Ref<SceneObject> UIServerGeneric::MakeWidget(SceneObject& prefab, const Component& parent, bool active)
{
    const Ref<SceneObject> made = Instantiate(&prefab, &parent.transform());
    made->SetActive(active);
    return made;
}

void UIServerGeneric::Init(Ref<UIServerSettings> settings)
{
    Inject(sceneContext, *object);
    m_Setting = settings;
    if (!settings) {
        D::UIError("Missing settings for Server UI!");
        object->SetActive(false);
        return;
    }
    if (const Ref<Camera> camera = Camera::Main())
        m_CameraEffectsController = camera->object->Get<CameraEffectsController>();
    BREvents::AddListener(this, &UIServerGeneric::OnPlayersChanged);
    m_PlayerManager = sceneContext->PlayerManager();
    MakeScoreTable();
    MakeWidgets();

    CreateState(EServerUIState::EMPTY);
    CreateCoroutineState(EServerUIState::GAME_INTRO, {}, {this, &UIServerGeneric::OnEnterGameIntroCR});
    CreateCoroutineState(EServerUIState::ROUND_INTRO, {}, {this, &UIServerGeneric::OnEnterRoundIntroCR});
    BREvents::AddListener(this, &UIServerGeneric::OnStartLevel);
    BREvents::AddListener(this, &UIServerGeneric::OnPlayersInitialized);
    HideServerUI(!DebugControls::Instance() || !DebugControls::Instance()->EnabledServerUI());
}

void UIServerGeneric::MakeScoreTable()
{
    const Ref<UIWidgetPositioning> positions = InstantiateUIPrefab(m_Setting->WidgetPositioningLayout, *m_ScreenUICanvas);
    const Shared<MinigameConfig> config = sceneContext->Config();
    const bool isTeamGame = config && config->Minigame().IsTeamGame;
    m_ScoreTable = InstantiateUIPrefab(isTeamGame ? m_ScoreTeamTableWidgetPrefab : m_ScoreTableWidgetPrefab, *m_ScreenUICanvas);
    if (m_ScoreTable)
        m_ScoreTable->SetWidgetPositions(positions);
    if (m_Setting->HideScoreTable)
        ShowScoreTable(false);
}

void UIServerGeneric::MakeWidgets()
{
    m_MessageWidget = InstantiateUIPrefab(m_MessageWidgetPrefab, *m_ScreenUICanvas);
    m_GameTimer = InstantiateUIPrefab(m_GameTimerPrefab, *m_ScreenUICanvas);
    m_TutorialAnimation = InstantiateUIPrefab(m_TutorialAnimationPrefab, *m_ScreenUICanvas);
    m_PracticeUISign = InstantiateUIPrefab(m_PracticeUIPrefab, *m_ScreenUICanvas, false);
    m_FloatingTextCanvas = InstantiateUIPrefab(m_FloatingTextContainerPrefab, *m_NecessaryGamePlayCanvas);
    m_AnnouncementManager->PreparePools(m_FloatingTextCanvas->transform());
    m_TimesUpGO = InstantiateUIPrefab(m_TimesUpPrefab, *m_NecessaryGamePlayCanvas, false); // in front of the announcements
    m_ActionCountdown = GetCountdown();
    if (m_Setting->SpecificUIPrefab)
        m_SpecificServerUIPrefab = m_Setting->SpecificUIPrefab;
    m_SpecificServerUI = InstantiateUIPrefab(m_SpecificServerUIPrefab, *m_ScreenUICanvas);
    if (m_SpecificServerUI)
        m_SpecificServerUI->GenericUI = this;
}

Ref<Camera> UIServerGeneric::UICamera()
{
    if (!m_UICamera)
        m_UICamera = object->InChildren<Camera>();
    return m_UICamera;
}

Ref<DistanceIndicator> UIServerGeneric::DistanceIndicator()
{
    if (!m_DistanceIndicator)
        m_DistanceIndicator = InstantiateUIPrefab(m_DistanceIndicatorPrefab, *m_ScreenUICanvas);
    return m_DistanceIndicator;
}

// Level events

void UIServerGeneric::OnStartLevel(const SceneLoader::StartGameEvent& event)
{
    if (event.LevelId != sceneContext->LevelId())
        return;
    if (m_PracticeUISign && sceneContext->Config()->IsPractice())
        m_PracticeUISign->object->SetActive(true);
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players())
        if (const auto shooter = player.As<GolfShootingPlayer>())
            CreateAimArrow(*player, shooter->ArrowPlace(), shooter->Rules()->AimArrowPlacementOffset, *shooter->DirectionTrail());
    ToggleFloatingTexts(true);
}

void UIServerGeneric::OnPlayersInitialized(const ServerPlayerManagerBase::PlayersInitializedEvent&)
{
    m_MinigameScoreScreen = InstantiateUIPrefab(m_MinigameScoreScreenPrefab, *m_ScreenUICanvas);
    if (m_MinigameScoreScreen)
        m_MinigameScoreScreen->ScoreTableWidget = m_ScoreTable;
    std::vector<Ref<PlayerData>> players;
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players())
        players.push_back(player->playerData);
    RefreshPlayers(players);
}

void UIServerGeneric::OnPlayersChanged(const OnPlayersChangedEvent& event) { RefreshPlayers(event.Players); }

void UIServerGeneric::RefreshPlayers(const std::vector<Ref<PlayerData>>& players)
{
    if (m_MinigameScoreScreen)
        m_MinigameScoreScreen->UpdatePlayers(players);
    if (!m_ScoreTable)
        return;
    m_ScoreTable->CreateScoreTables(players);
    if (m_Setting->HideScoreTable)
        ShowScoreTable(false);
}

// States

void UIServerGeneric::ChangeState(EnumValue state)
{
    if (HasState(state))
        BRFiniteStateMachine::ChangeState(state); // also changes the state of the minigame's part
    else
        ChangeSpecificState(state);
}

void UIServerGeneric::ChangeState(FSMState* state)
{
    if (!state)
        return;
    if (HasState(state))
        BRFiniteStateMachine::ChangeState(state);
    ChangeSpecificState(state->name);
}

void UIServerGeneric::ChangeSpecificState(EnumValue state)
{
    if (m_SpecificServerUI && m_SpecificServerUI->HasState(state))
        m_SpecificServerUI->ChangeState(state);
}

Routine UIServerGeneric::OnEnterGameIntroCR(FSMState*)
{
    Log::Write(LogKind::Log, "ServerUI OnEnterGameIntroState", this);
    ShowScoreTable(false);
    ShowScoreTable(true);
    if (m_CameraEffectsController)
        m_CameraEffectsController->SetBlurEnabled(false);
    sceneContext->GameState()->OnGameIntroFinished();
    co_return;
}

Routine UIServerGeneric::OnEnterRoundIntroCR(FSMState*)
{
    ChangeState(EServerUIState::EMPTY);
    co_return;
}

// Visibility

void UIServerGeneric::ShowScoreTable(bool show)
{
    if (m_ScoreTable)
        m_ScoreTable->object->SetActive(show && !m_Setting->HideScoreTable);
}

void UIServerGeneric::HidePartialServerUI()
{
    for (const Ref<Component>& part : {Ref<Component>(m_ScoreTable), Ref<Component>(m_GameTimer), Ref<Component>(m_TimesUpGO)})
        if (part)
            part->object->SetActive(false);
}

void UIServerGeneric::HideServerUI(bool hidden)
{
    m_ScreenUICanvas->SetEnabled(!hidden);
    m_ServerUIHidden = hidden;
}

void UIServerGeneric::ToggleFloatingTexts(bool on)
{
    D::GameLogFormat("Toggling the floating texts to [{0}]", on);
    m_FloatingTextCanvas->alpha = on ? 1 : 0;
}

// Keeps its normal speed in slow motion.
void UIServerGeneric::ShowTimesUp()
{
    if (!m_TimesUpGO)
        return;
    m_TimesUpGO->object->SetActive(true);
    if (Time::scale != 0)
        m_TimesUpGO->object->InChildren<Animator>()->speed = 1 / Time::scale;
}

Routine UIServerGeneric::ShowGameResults()
{
    constexpr float fading = .3f, rest = .5f; // seconds
    if (const auto effects = sceneContext->CameraEffectsController())
        effects->SetBlurEnabled(true);
    if (m_ScoreTable && sceneContext->Config()->Minigame().IsAnActualMinigame())
        FadeTo(*m_ScoreTable->object->Get<WidgetGroup>(), 0, fading).OnComplete({this, &UIServerGeneric::HidePartialServerUI});
    if (m_TimesUpGO)
        FadeTo(*m_TimesUpGO->object->Get<WidgetGroup>(), 0, fading);
    BREvents::Raise(CountdownUI::HideCountdownEvent());
    if (m_MinigameScoreScreen)
        co_await StartRoutine(m_MinigameScoreScreen->AnimateGameEnded(!FlowManager::Instance()->IsInBoardGameMode(),
                                                                      TarvoxenSettings::FlowConfig()->WaitForInputOnResults));
    co_await WaitForZorvikRealtime(rest);
}

Tween UIServerGeneric::FadeOut() { return ColorTo(*m_TransitionForeground, {1, 1, 1, 1}, m_TransitionDuration); }
Tween UIServerGeneric::FadeIn() { return ColorTo(*m_TransitionForeground, {1, 1, 1, 0}, m_TransitionDuration); }

// Countdowns

Ref<CountdownUI> UIServerGeneric::GetCountdown()
{
    const Ref<CountdownUI> countdown = InstantiateUIPrefab(m_CountdownUIPrefab, *m_ScreenUICanvas);
    if (m_ActionCountdown) // put new countdowns behind the action countdown
        countdown->transform().SetSiblingIndex(m_ActionCountdown->transform().SiblingIndex());
    return countdown;
}

void UIServerGeneric::StartActionTimeout(const std::string& title, int seconds, Callback<void()> action)
{
    m_ActionCountdown->ShowCountdownWithSeconds(seconds, CountdownUI::CountdownStyle::CLOCK, title, false, action);
}

// Widgets above the players

void UIServerGeneric::ShowFloatingAnnouncement(const Transform& where, UIAnnouncementsManager::Announcement announcement)
{
    announcement.customIcon = m_Setting->MultiplierScoreAnnouncementIcon;
    announcement.showOnlyNumbers = m_ServerUIHidden;
    m_AnnouncementManager->ShowFloatingAnnouncement(where, announcement);
}

void UIServerGeneric::ShowFloatingAnnouncementColored(FloatingAnnouncementType type, const Transform& where, Color color, int32_t score)
{
    ShowFloatingAnnouncement(where, {.type = type, .color = color, .score = score});
}
