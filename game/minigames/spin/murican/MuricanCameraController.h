#pragma once
#include "game/camera/CameraControllers.h"

// Shows the whole field, and comes near when somebody scores.
class MuricanCameraController : public MinigameCameraBase {
public:
    void ShowScorers(Vector3 place);
    void ShowField();

private:
    float m_NearFieldOfView = 21; // degrees
    Ref<FixedCameraModule> m_Near;

    CLASS(MuricanCameraController, MinigameCameraBase, m_NearFieldOfView)
};
