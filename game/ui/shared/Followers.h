#pragma once
#include "engine/ui/Canvas.h"
#include "game/foundation/BRMonoBehaviour.h"

// Keeps a phone's user interface clear of notches and rounded corners.
class UISafeAreaLimiter : public BRGameObject {
public:
    bool UseDebugSafeArea = false; // use the four insets below instead of the phone's own
    float Left = 0, Right = 0, Top = 0, Bottom = 0;

    void UpdateSafeArea();

    void OnCreate() override;
    void OnFrame() override;

private:
    Rect SafeArea() const; // pixels

    Ref<Canvas> m_CanvasTransform; // null: the nearest one among the parents

    float lastScale = 0; // of the canvas
    Rect m_LastArea;
    float m_OriginalReferenceHeight = 0;

    CLASS(UISafeAreaLimiter, BRGameObject, UseDebugSafeArea, Left, Right, Top, Bottom, m_CanvasTransform)
};

// Keeps a widget over an object in the level. Runs after the cameras have moved, or names would lag behind their characters.
class UIFollower : public BRGameObject {
public:
    static constexpr int order = CamerasAreInPlace;

    Ref<SceneObject> GameObjectToFollow;
    Vector3 WorldPositionToFollow;
    bool FollowGameObject = true;            // false: follow WorldPositionToFollow
    Ref<SceneObject> RotationObjectToFollow; // null: GameObjectToFollow
    Vector3 WorldOffset;                     // metres
    Vector2 Offset;                          // pixels
    bool RunOnUpdate = false;                // false: position the widget only once
    bool ClampToScreenEdge = false;
    bool FollowRotation = false;

    Vector2 CalculateScreenPosition() const; // relative to the screen's centre

    void OnFirstFrame() override;
    void OnAfterFrame() override;

    CLASS(UIFollower, BRGameObject, GameObjectToFollow, WorldPositionToFollow, FollowGameObject, RotationObjectToFollow, WorldOffset,
          Offset, RunOnUpdate, ClampToScreenEdge, FollowRotation)
};

// Follows another widget, but stays inside the area between its own anchors.
class AttemptFollowUI : public Component {
public:
    static constexpr int order = CamerasAreInPlace;

    void OnAfterFrame() override;

private:
    Ref<Rectangle> m_Target;

    CLASS(AttemptFollowUI, Component, m_Target)
};
