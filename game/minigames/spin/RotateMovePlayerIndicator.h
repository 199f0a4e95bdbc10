#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// On the ground below those who gather strength: an arrow that grows with it.
class RotateMovePlayerIndicator : public BRGameObject {
public:
    void ShowStrength(float strength); // 0 … 1
    void HoldCircle(float yaw);        // degrees: the circle stays as it was, only the arrow sways
    void ResetCircleIndicatorRotation();
    void OnFirstFrame() override; // it has its player's colour by then

private:
    Ref<Transform> m_PlayerCircleIndicator;
    Ref<Transform> m_PlayerArrowIndicator;                     // its length shows the strength
    Ref<SceneObject> m_ArrowFoldedImage, m_ArrowUnfoldedImage; // its head, without strength and with it
    Vector2 m_ArrowRectSizeDeltaSpan{.6f, 1.6f};               // how long it is without strength and with all of it
    float m_Transparency = 1;                                  // alpha of all of it

    CLASS(RotateMovePlayerIndicator, BRGameObject, m_PlayerCircleIndicator, m_PlayerArrowIndicator, m_ArrowFoldedImage,
          m_ArrowUnfoldedImage, m_ArrowRectSizeDeltaSpan, m_Transparency)
};

// An arrow on the ground that ends at the wall: nobody runs any farther.
class ArrowWithinWalls : public BRGameObject {
public:
    void OnFrame() override;

private:
    Vector2 m_Span{.53f, 1.5f}; // where it begins and ends along z

    CLASS(ArrowWithinWalls, BRGameObject, m_Span)
};
