#include "Scroller.h"
#include "engine/data/Resources.h"
#include "ScrollerDanger.h"
#include "ScrollerPlayer.h"

REGISTER(ScrollerRules)
REGISTER(ScrollerServerSceneContext)
REGISTER(ScrollerGameState)
REGISTER(ScrollerCameraController)

Ref<SceneObject> ScrollerServerSceneContext::GetInstGameObject(EInstGameObject kind, float height) const
{
    const auto found = std::ranges::find(InstGameObjects, kind, &InstGameObject::EGo);
    return found == InstGameObjects.end() || height < found->From ? nullptr : found->Go;
}

Vector3 ScrollerServerSceneContext::View() { return CameraController()->ModularCamera()->transform().Position(); }

// The game

void ScrollerGameState::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &ScrollerGameState::OnResult);
    BREvents::AddListener(this, &ScrollerGameState::OnRestart);
}

void ScrollerGameState::OnDisable()
{
    StopDanger();
    InLevel::OnDisable();
}

void ScrollerGameState::OnExitIntroToRound(FSMState* toState)
{
    InLevel::OnExitIntroToRound(toState);
    ScrollerSceneContext->SpecificCameraController()->SwitchToGameplayCamera();
    ScrollerSceneContext->DangerManager()->SetEnabled(true);
    if (m_DangerSFX != Sounds::NONE)
        m_AudioSource = AudioHelper::PlayAudio(m_DangerSFX);
}

void ScrollerGameState::StopDanger()
{
    m_AudioSource = AudioClipHandle::ReleaseHandle(m_AudioSource);
    if (const auto danger = ScrollerSceneContext ? ScrollerSceneContext->DangerManager() : nullptr)
        danger->SetEnabled(false);
}

void ScrollerGameState::ReachedGoal(ServerPlayer& first)
{
    if (m_FirstAtTop || IsTimeUp() || !IsInState(GAMEPLAY))
        return;
    m_FirstAtTop = first;
    PauseGameTimer(true);
    m_GameTimeLeft = 0; // otherwise, another round would begin
    if (const auto timer = ShownTimer())
        timer->ShowGameTimer(false);
    m_AudioSource = AudioClipHandle::ReleaseHandle(m_AudioSource);
    if (m_Party)
        Instantiate(m_Party, Up * ScrollerSceneContext->SpecificCameraController()->finishPos, Quaternion(1, 0, 0, 0), transform());
    ScrollerSceneContext->SpecificCameraController()->ShowAll();
    AudioHelper::PlayAudio(Sounds::GEN_GOAL);
    AudioHelper::PlayThemeMusic(Sounds::GEN_SCORE_MUSIC, Config()->Theme, false);
    m_PlayerManager->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    m_PlayerManager->ChangeAllPlayerState(ServerPlayer::EState::RESULT);
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.SetCanScore(false); });
    m_CurrentRound = std::max(m_CurrentRound, m_WinningCondition.RoundCount); // otherwise, another round would begin
    Sequence(this).Wait(std::min(m_RoundResultDelay, m_GameResultDelay)).Call({this, &GameStateBase::FinishCurrentRound});
}

// The camera

void ScrollerCameraController::TrackObject(Ref<SceneObject> target, float weight) { m_GameplayCamera->AddTrackedObject(target, weight); }

void ScrollerCameraController::SwitchToGameplayCamera()
{
    constexpr float blend = .3f; // seconds
    m_FirstView = m_GameplayCamera->transform().Position().y;
    LoadModule(m_GameplayCamera, blend);
}

void ScrollerCameraController::OnFrame()
{
    InLevel::OnFrame();
    const auto game = ScrollerSceneContext->SpecificGameState();
    if (!game->IsInState(GameStateBase::GAMEPLAY) || game->IsWonAtTop() || ScrollerSceneContext->PlayerManager()->PlayerCount() == 0)
        return;
    ChooseLeader();
    RaiseView();
}

static float HeightOf(const Ref<ServerPlayer>& player) { return player->MovableRoot()->Position().y; }

Ref<ServerPlayer> ScrollerCameraController::Highest() const
{
    return *std::ranges::max_element(ScrollerSceneContext->PlayerManager()->Players(), {}, HeightOf);
}

Ref<ServerPlayer> ScrollerCameraController::Lowest() const
{
    return *std::ranges::min_element(ScrollerSceneContext->PlayerManager()->Players(), {}, HeightOf);
}

void ScrollerCameraController::ChooseLeader()
{
    const ScrollerRules& rules = *ScrollerSceneContext->ScrollerRules();
    m_PlayerTrackingLerp += rules.LeaderLerpRate * Time::delta;
    const Ref<ServerPlayer> highest = Highest();
    if (!m_CurrentLeadingPlayer || HeightOf(highest) - rules.LeaderChangeTreshold >= HeightOf(m_CurrentLeadingPlayer)) {
        m_PrevLeadingPlayer = std::exchange(m_CurrentLeadingPlayer, highest);
        m_PlayerTrackingLerp = 0;
    }
    HandOver();
}

void ScrollerCameraController::HandOver()
{
    const float others = ScrollerSceneContext->ScrollerRules()->NonLeaderPlayerWeight, done = std::min(m_PlayerTrackingLerp, 1.f);
    if (m_PrevLeadingPlayer && m_PrevLeadingPlayer != m_CurrentLeadingPlayer)
        m_GameplayCamera->UpdateTrackedObjectWeight(m_PrevLeadingPlayer->MovableRoot()->object, Lerp(1, others, done));
    m_GameplayCamera->UpdateTrackedObjectWeight(m_CurrentLeadingPlayer->MovableRoot()->object, Lerp(others, 1, done));
}

static constexpr float aboveFeet = 1; // metres above the leader's floor at which the view comes to rest

float ScrollerCameraController::Leap() const
{
    const float rest = std::max(m_Footing + aboveFeet, m_FirstView);
    return m_FinishReached ? 0 : std::max(m_GameplayCamera->transform().Position().y - rest, 0.f);
}

// Raises the view floor by floor, so that the image doesn't rock with each jump. Only a player who would jump behind the scores moves it at
// once. The view waits a little for the last player, but doesn't sink to follow them.
void ScrollerCameraController::RaiseView()
{
    constexpr float belowFeet = 1.1f, aboveLast = 4, sinks = 1, aboveFinish = 1.5f; // metres
    constexpr float fastest = 14;                                                   // metres per second
    const auto leader = m_CurrentLeadingPlayer.As<ScrollerPlayer>();
    const float height = HeightOf(leader);
    if (leader->GroundCheck || leader->Swims())
        m_Footing = height;
    if (height > finishPos + aboveFinish && !m_FinishReached)
        SettleOnFinish();
    const float view = m_GameplayCamera->transform().Position().y;
    m_HighestView = std::max(m_HighestView, view);
    const float lowest = std::max({HeightOf(Highest()) - belowFeet, m_HighestView - sinks, m_FirstView});
    const float highest = std::clamp(std::max(HeightOf(Lowest()) + aboveLast, view), m_Footing - belowFeet, m_Footing + aboveFeet);
    const auto glide = [view, step = fastest * Time::delta](float to) { return std::clamp(to, view - step, view + step); };
    m_GameplayCamera->UpdateClampValues({glide(lowest), m_FinishReached ? Infinity : glide(std::max(lowest, highest))});
}

void ScrollerCameraController::SettleOnFinish()
{
    constexpr float middle = 1.8f; // metres above the start of the finish
    m_FinishReached = true;
    m_GameplayCamera->RemoveAllTrackedObjects();
    const Ref<SceneObject> finish = New<SceneObject>("Finish");
    finish->transform().SetPosition({0, finishPos + middle, 0});
    m_GameplayCamera->AddTrackedObject(finish, 1);
}

// Shows the finish, and the other players, who swim below it.
void ScrollerCameraController::ShowAll()
{
    constexpr float middle = 2.3f; // metres above the start of the finish: shows the waves, but not what is under them
    constexpr float blend = .6f;   // seconds
    if (!m_FinishReached)
        return;
    m_GameplayCamera->UpdateClampValues(Vector2(finishPos + middle));
    LoadModule(m_GameplayCamera, blend);
}
