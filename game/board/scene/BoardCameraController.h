#pragma once
#include "BoardServerSceneContext.h"
#include "engine/animation/Tween.h"
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "game/framework/players/ServerPlayerManagerBase.h"

// Follows the piece that moves, zooms in for the roll and the cake, and ends at the winners' couch.
class BoardCameraController : public InLevel<MinigameCameraBase, IBoardSceneContextInjector> {
public:
    float IntroCameraDuration() const { return m_IntroCameraDuration; } // seconds
    void ShowBoard() { LoadModule(m_BoardGameCamera, .5f); }
    void AwaitPieces(); // shows where the pieces will land when they drop in
    void TrackPlayer(const ServerPlayer& player);
    void TrackObject(Ref<SceneObject> go);
    void TrackBoth(Ref<SceneObject> one, Ref<SceneObject> other); // far enough away to show both, until the zoom is toggled
    void ToggleTrackingZoom(bool toggled);
    void SwitchToCelebration(int heightindex); // the first winner's finish space, counted from 0

    void OnCreate() override;

private:
    void OnPlayersInitialized(const ServerPlayerManagerBase::PlayersInitializedEvent& event);

    float m_IntroCameraDuration = 5;
    Ref<FollowTrackingCameraModule> m_BoardGameCamera;
    Ref<FixedCameraModule> m_CelebrationCamera;
    Ref<Animator> m_CelebrationAnimator; // null: the camera does not move
    Vector3 m_ZoomLookAtOffset{0};       // metres from the tracked object while zoomed in
    float m_ZoomInDuration = .5f, m_ZoomOutDuration = .5f;
    ValueCurve m_ZoomInCurve = ValueCurve::Linear(0, 0, 1, 1), m_ZoomOutCurve = ValueCurve::Linear(0, 0, 1, 1);

    Tween m_ZoomTween;
    std::optional<bool> m_IsZoomedIn; // empty: neither zoomed in nor zoomed out
    Vector3 m_OriginalZoomLookAt{0};

    CLASS(BoardCameraController, MinigameCameraBase, m_IntroCameraDuration, m_BoardGameCamera, m_CelebrationCamera, m_CelebrationAnimator,
          m_ZoomLookAtOffset, m_ZoomInDuration, m_ZoomOutDuration, m_ZoomInCurve, m_ZoomOutCurve)
};
