#pragma once
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "Long.h"

class LongPlayer;

// Flies along: all apes in the picture, the leaders above all, and the ground always at its lower edge.
class LongCameraController : public InLevel<MinigameCameraBase, ILongSceneContextInjector> {
public:
    bool CanTrackingPlayersDynamic = false; // it follows all who fly; else only whom it is told

    void TrackObject(Ref<SceneObject> target, float weight);
    void UntrackAllObjects();
    void ShowRow(const std::vector<Ref<LongPlayer>>& players, float middle); // all on their podiums, until the next flight
    void SwitchToGameplayCamera();
    void SwitchToStartCamera();
    void StartIntroCamera() override { StartRoutine(StartCamera()); }

    std::optional<float> Row() const { return m_Row; } // where its middle is along the track, while it is shown
    float MetresInPicture() const;                     // from its lower to its upper edge, where apes fly
    float HighestPoint() const;                        // metres above the ground, of all flights that are seen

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
    Ref<Transform> m_CameraPath;       // its children lie along a ground that rises and falls; none: it is flat
    Vector2 m_GroundInView{.7f, 1.9f}; // metres below the ground: below podiums, and in play
    Vector2 m_HeightInView{8.2f, 21};  // metres: for those who get medals, and at most
    float m_HeightInPlay = 10.4f;      // … at least, as long as they fly

    Vector3 m_Ahead{0}; // of whom it follows
    std::optional<float> m_Row;
    Ref<SceneObject> m_CurrentTractingObject;
    Ref<SceneObject> m_GroundFollower, m_GroundFollower2; // none without a path
    float m_Height = 12, m_Below = 1.9f;                  // metres in view; of them below the ground

    CLASS(LongCameraController, MinigameCameraBase, m_GameplayCamera, m_PreShootCamera, m_HasSpecialIntroAnimation, m_CameraPath,
          m_GroundInView, m_HeightInView, m_HeightInPlay)
};
