#pragma once
#include "engine/ui/Canvas.h"
#include "game/foundation/BRMonoBehaviour.h"

// Keeps a phone's screen clear of notches and round corners.
class UISafeAreaLimiter : public BRGameObject {
public:
    bool UseDebugSafeArea = false; // the four insets below in place of the phone's own
    float Left = 0, Right = 0, Top = 0, Bottom = 0;

    void UpdateSafeArea();

    void OnCreate() override;
    void OnFrame() override;

private:
    Rect SafeArea() const; // pixels

    Ref<Canvas> m_CanvasTransform; // none: the one above it

    float lastScale = 0; // of the canvas
    Rect m_LastArea;
    float m_OriginalReferenceHeight = 0;

    CLASS(UISafeAreaLimiter, BRGameObject, UseDebugSafeArea, Left, Right, Top, Bottom, m_CanvasTransform)
};

// Pins a widget over a thing in the level. After the cameras, or names would lag behind their characters.
class UIFollower : public BRGameObject {
public:
    static constexpr int order = CamerasAreInPlace;

    Ref<SceneObject> GameObjectToFollow;
    Vector3 WorldPositionToFollow;
    bool FollowGameObject = true;            // false: the position
    Ref<SceneObject> RotationObjectToFollow; // none: what it follows
    Vector3 WorldOffset;                     // metres
    Vector2 Offset;                          // pixels
    bool RunOnUpdate = false;                // false: it is only placed once
    bool ClampToScreenEdge = false;
    bool FollowRotation = false;

    Vector2 CalculateScreenPosition() const; // from the middle of the screen

    void OnFirstFrame() override;
    void OnAfterFrame() override;

    CLASS(UIFollower, BRGameObject, GameObjectToFollow, WorldPositionToFollow, FollowGameObject, RotationObjectToFollow, WorldOffset,
          Offset, RunOnUpdate, ClampToScreenEdge, FollowRotation)
};

// Stays on another widget, but inside its own area.
class AttemptFollowUI : public Component {
public:
    static constexpr int order = CamerasAreInPlace;

    void OnAfterFrame() override;

private:
    Ref<Rectangle> m_Target;

    CLASS(AttemptFollowUI, Component, m_Target)
};
