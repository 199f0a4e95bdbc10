#pragma once
#include "game/framework/level/SceneContext.h"

// An arrow on the ground below a player who charges a shot. It grows with the strength of the shot.
class RotateMovePlayerIndicator : public BRGameObject {
public:
    void ShowStrength(float strength); // 0 … 1
    void HoldCircle(float yaw);        // degrees; keeps the circle at this yaw while the arrow sways
    void ResetCircleIndicatorRotation();
    void OnCreate() override;
    void OnFirstFrame() override; // sets the alpha: by then, the player's colour has been applied

private:
    Ref<Transform> m_PlayerCircleIndicator;
    Ref<Transform> m_PlayerArrowIndicator;                     // its length shows the strength
    Ref<SceneObject> m_ArrowFoldedImage, m_ArrowUnfoldedImage; // arrowheads: at no strength, and above
    Vector2 m_ArrowRectSizeDeltaSpan{.6f, 1.6f};               // length of the arrow at no and at full strength
    float m_Transparency = 1;                                  // alpha of the whole indicator

    Quaternion m_CircleRotation{1, 0, 0, 0}; // the circle's original local rotation

    CLASS(RotateMovePlayerIndicator, BRGameObject, m_PlayerCircleIndicator, m_PlayerArrowIndicator, m_ArrowFoldedImage,
          m_ArrowUnfoldedImage, m_ArrowRectSizeDeltaSpan, m_Transparency)
};

// An arrow on the ground that shrinks in front of walls and other players' rings, so that everybody sees whose arrow it is.
class ArrowOnFreeGround : public BRGameObject, public ISceneContextInjector {
public:
    void OnFirstFrame() override { Inject(sceneContext, *object); }
    void OnFrame() override;

private:
    float FreeDistance() const; // from the player's centre to the next wall or ring, in the player's local units

    Vector2 m_Span{.53f, 1.5f}; // where the arrow begins and ends along z at full length
    float m_Length = 1;         // current share of its full length

    CLASS(ArrowOnFreeGround, BRGameObject, m_Span)
};
