#pragma once
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "Long.h"

class LongPlayer;

// Follows the flying apes. It keeps all of them in view, the leaders first, and the ground always at the lower edge of the screen.
class LongCameraController : public InLevel<MinigameCameraBase, ILongSceneContextInjector> {
public:
    bool CanTrackingPlayersDynamic = false; // follows all flying apes; false: only what TrackObject adds

    void TrackObject(Ref<SceneObject> target, float weight);
    void UntrackAllObjects();
    void ShowRow(const std::vector<Ref<LongPlayer>>& players, float middle); // all on their podiums, until the next flight
    void SwitchToGameplayCamera();
    void SwitchToStartCamera();
    void StartIntroCamera() override { StartRoutine(StartCamera()); }

    std::optional<float> Row() const { return m_Row; } // x position of the row's centre, while ShowRow is active
    float VisibleHeight() const;                       // metres, in the plane where apes fly
    float HighestPoint() const;                        // metres above the ground that the flights in view will reach

    void OnCreate() override;
    void OnFrame() override;

private:
    Routine StartCamera();
    void TrackPlayers();
    void FollowGround();
    Vector3 GetPositionInPath() const;
    float HeightForAll() const;
    void KeepInView(float highest);

    Ref<FollowTrackingCameraModule> m_GameplayCamera;
    Ref<BaseCameraModule> m_PreShootCamera;
    bool m_HasSpecialIntroAnimation = false;
    Ref<Transform> m_CameraPath;       // its children mark a ground that rises and falls; null: the ground is flat
    Vector2 m_GroundInView{.7f, 1.9f}; // metres in view below the ground: with podiums, and in play
    Vector2 m_HeightInView{8.2f, 21};  // metres in view: at least while medals are shown, and at most
    float m_HeightInPlay = 10.4f;      // metres in view: at least while apes fly

    Vector3 m_Ahead{0}; // look-at offset ahead of the apes that it follows
    std::optional<float> m_Row;
    Ref<SceneObject> m_CurrentTractingObject;
    Ref<SceneObject> m_GroundFollower, m_GroundFollower2; // null without m_CameraPath
    float m_Height = 12, m_Below = 1.9f;                  // metres in view, and how many of them are below the ground

    CLASS(LongCameraController, MinigameCameraBase, m_GameplayCamera, m_PreShootCamera, m_HasSpecialIntroAnimation, m_CameraPath,
          m_GroundInView, m_HeightInView, m_HeightInPlay)
};
