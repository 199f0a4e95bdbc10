#pragma once
#include "game/framework/level/SceneContext.h"

// On the ground below those who gather strength: an arrow that grows with it.
class RotateMovePlayerIndicator : public BRGameObject {
public:
    void ShowStrength(float strength); // 0 … 1
    void HoldCircle(float yaw);        // degrees: the circle stays as it was, only the arrow sways
    void ResetCircleIndicatorRotation();
    void OnCreate() override;
    void OnFirstFrame() override; // it has its player's colour by then

private:
    Ref<Transform> m_PlayerCircleIndicator;
    Ref<Transform> m_PlayerArrowIndicator;                     // its length shows the strength
    Ref<SceneObject> m_ArrowFoldedImage, m_ArrowUnfoldedImage; // its head, without strength and with it
    Vector2 m_ArrowRectSizeDeltaSpan{.6f, 1.6f};               // how long it is without strength and with all of it
    float m_Transparency = 1;                                  // alpha of all of it

    Quaternion m_CircleRotation{1, 0, 0, 0}; // below its player

    CLASS(RotateMovePlayerIndicator, BRGameObject, m_PlayerCircleIndicator, m_PlayerArrowIndicator, m_ArrowFoldedImage,
          m_ArrowUnfoldedImage, m_ArrowRectSizeDeltaSpan, m_Transparency)
};

// An arrow on the ground that ends at the wall, and before the ring of another player: one sees whose it is.
class ArrowOnFreeGround : public BRGameObject, public ISceneContextInjector {
public:
    void OnFirstFrame() override { Inject(sceneContext, *object); }
    void OnFrame() override;

private:
    float FreeWay() const; // from the middle of who turns, in its own metres

    Vector2 m_Span{.53f, 1.5f}; // where it begins and ends along z
    float m_Length = 1;         // of its own

    CLASS(ArrowOnFreeGround, BRGameObject, m_Span)
};
