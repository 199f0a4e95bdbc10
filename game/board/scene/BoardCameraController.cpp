#include "BoardCameraController.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayerManager.h"

REGISTER(BoardCameraController)

void BoardCameraController::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &BoardCameraController::OnPlayersInitialized);
    m_OriginalZoomLookAt = m_BoardGameCamera->TargetLookAtOffset();
}

// At first, all players are in view.
void BoardCameraController::OnPlayersInitialized(const ServerPlayerManagerBase::PlayersInitializedEvent& event)
{
    Vector3 middle{0};
    for (const Ref<ServerPlayer>& player : event.Players) {
        m_BoardGameCamera->AddTrackedObject(player->object, 1);
        middle += player->transform().Position() / static_cast<float>(event.Players.size());
    }
    m_BoardGameCamera->transform().SetPosition(middle + m_OriginalZoomLookAt);
}

// The camera waits where the pieces land, close enough to recognise them.
void BoardCameraController::AwaitPieces()
{
    const Ref<SceneObject> below = New<SceneObject>("Below pieces");
    below->transform().SetPosition(m_BoardGameCamera->transform().Position() - m_OriginalZoomLookAt);
    TrackObject(below);
    ToggleTrackingZoom(true);
}

void BoardCameraController::TrackPlayer(const ServerPlayer& player) { TrackObject(player.object); }

void BoardCameraController::TrackObject(Ref<SceneObject> go)
{
    m_BoardGameCamera->RemoveAllTrackedObjects();
    m_BoardGameCamera->AddTrackedObject(go, 1);
}

void BoardCameraController::TrackBoth(Ref<SceneObject> one, Ref<SceneObject> other)
{
    // Extra camera distance in metres per metre of depth between the two objects. Without it, the nearer object would be out of view.
    constexpr Vector3 away{0, .3f, -.7f};
    TrackObject(one);
    m_BoardGameCamera->AddTrackedObject(other, 1);
    m_IsZoomedIn.reset();
    m_ZoomTween.Kill();
    const float depth = std::abs(one->transform().Position().z - other->transform().Position().z);
    m_BoardGameCamera->SetTargetLookAtOffset(m_OriginalZoomLookAt + away * depth);
}

void BoardCameraController::ToggleTrackingZoom(bool toggled)
{
    if (m_IsZoomedIn == toggled)
        return;
    m_IsZoomedIn = toggled;
    m_ZoomTween.Kill();
    const Ref<FollowTrackingCameraModule> view = m_BoardGameCamera;
    m_ZoomTween = TweenValue<Vector3>(
        this, [view] { return view->TargetLookAtOffset(); }, [view](Vector3 offset) { view->SetTargetLookAtOffset(offset); },
        toggled ? m_ZoomLookAtOffset : m_OriginalZoomLookAt, toggled ? m_ZoomInDuration : m_ZoomOutDuration);
    m_ZoomTween.SetEase(toggled ? m_ZoomInCurve : m_ZoomOutCurve).SetClock(Clock::Game);
}

void BoardCameraController::SwitchToCelebration(int heightindex)
{
    constexpr float untilTheyCheer = 2.5f; // seconds
    LoadModule(m_CelebrationCamera, .5f);
    if (m_CelebrationAnimator)
        StartDelayedAction(
            *this, [this, heightindex] { m_CelebrationAnimator->SetTrigger("StartCelebration" + std::to_string(heightindex)); },
            untilTheyCheer);
}
