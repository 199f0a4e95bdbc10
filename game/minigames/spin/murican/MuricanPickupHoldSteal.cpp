#include "MuricanPickupHoldSteal.h"
#include "game/fx/ParticleHelper.h"

REGISTER(MuricanPickupHoldSteal)

// Whatever direction the ape runs in, its hands hold the ball on the left and right as seen by the camera. Its arms are behind the head,
// because in front of it they would hide the face.
void MuricanPickupHoldSteal::OnAfterFrame()
{
    m_Left.Relax();
    m_Right.Relax();
    if (!HasObject())
        return;
    constexpr float beside = .55f, behind = .45f; // metres from the ball's middle
    const Vector3 ball = GetObjectPos(), toCamera = ParticleHelper::ToCamera(ball), middle = HandTargetFor(ball) - toCamera * behind;
    const Vector3 across = Normalize(glm::cross(Up, toCamera)) * beside;
    const bool isLeftFirst = glm::dot(m_Right.Shoulder() - m_Left.Shoulder(), across) > 0;
    (isLeftFirst ? m_Left : m_Right).Reach(middle - across);
    (isLeftFirst ? m_Right : m_Left).Reach(middle + across);
}
