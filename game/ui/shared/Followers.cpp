#include "Followers.h"
#include "engine/platform/Device.h"
#include "engine/render/Display.h"
#include "game/foundation/D.h"

REGISTER(UISafeAreaLimiter, UpdateSafeArea)
REGISTER(UIFollower)
REGISTER(AttemptFollowUI)

static Rectangle& Flat(const Component& component) { return static_cast<Rectangle&>(component.transform()); }

void UISafeAreaLimiter::OnCreate()
{
    BRGameObject::OnCreate();
    if (!m_CanvasTransform)
        m_CanvasTransform = object->InParents<Canvas>(true);
    if (m_CanvasTransform)
        m_OriginalReferenceHeight = m_CanvasTransform->referenceResolution.y;
    UpdateSafeArea();
}

void UISafeAreaLimiter::OnFrame()
{
    // Browsers report notches only in full screen, and entering it need not change the scale. So compare the safe area as well.
    if (!m_CanvasTransform || (m_CanvasTransform->Scale() == lastScale && SafeArea() == m_LastArea))
        return;
    lastScale = m_CanvasTransform->Scale();
    m_LastArea = SafeArea();
    UpdateSafeArea();
}

Rect UISafeAreaLimiter::SafeArea() const
{
    const Rect& area = Device::safeArea;
    if (!UseDebugSafeArea)
        return area;
    const Vector2 end(area.x + area.width - Left - Right, area.y + area.height - Bottom - Top);
    return {Left, Bottom, end.x - Left, end.y - Bottom};
}

void UISafeAreaLimiter::UpdateSafeArea()
{
    if (!m_CanvasTransform)
        return;
    Canvas& canvas = *m_CanvasTransform;
    const Rect area = SafeArea();
    const Vector2 screen = Device::screen, lower(area.x, area.y), end = lower + area.Size(), upper = screen - end;
    D::UILog(Format("Screen: {0}, {1} | Safe Area: {2}x{3}, xMin: {4}, xMax: {5}, yMin: {6},  yMax: {7}", screen.x, screen.y, area.width,
                    area.height, lower.x, end.x, lower.y, end.y));
    D::UILog(Format("Previous Width & Height: {0}, {1}, New Width & Height: {0}, {1}, Aspect Ration: {2} | ScaleX: {3}, ScaleY: {3}",
                    area.width, area.height, area.width / area.height, canvas.Scale()));

    // The insets are in pixels, but the reference height is in canvas units. Keep this mix: the screens are laid out for it.
    canvas.referenceResolution.y = m_OriginalReferenceHeight + upper.y + lower.y;
    D::UILog(Format("Canvas scaler reference res: {0}, {1}", canvas.referenceResolution.x, canvas.referenceResolution.y));
    D::UILog(Format("Left Offset: {0}, Right Offset: {1}, Bottom Offset: {2}, Top Offset: {3}", lower.x, upper.x, lower.y, upper.y));
    Flat(*this).SetOffsets(lower, -upper);
}

Vector2 UIFollower::CalculateScreenPosition() const
{
    const Vector2 screen = Display::size;
    const Ref<Camera> camera = Camera::Main();
    Vector3 seen(0);
    if (camera && (GameObjectToFollow || !FollowGameObject)) {
        const Vector3 followed = FollowGameObject ? GameObjectToFollow->transform().Position() : WorldPositionToFollow;
        seen = camera->WorldToViewport(followed + WorldOffset);
    }
    if (seen.z < 0) // behind the camera: out of sight
        return Vector2(1000 * screen.x) + Offset;
    Vector2 place = (Vector2(seen) - .5f) * screen;
    if (ClampToScreenEdge) {
        const Vector2 room = glm::max((screen - Flat(*this).Size()) / 2.f, Vector2(0));
        place = glm::clamp(place, -room, room);
    }
    return place + Offset;
}

void UIFollower::OnFirstFrame() { Flat(*this).anchoredPosition = CalculateScreenPosition(); }

void UIFollower::OnAfterFrame()
{
    if (RunOnUpdate)
        Flat(*this).anchoredPosition = CalculateScreenPosition();
    const Ref<SceneObject> turned = RotationObjectToFollow ? RotationObjectToFollow : GameObjectToFollow;
    if (FollowRotation && turned)
        transform().SetRotation(turned->transform().Rotation());
}

void AttemptFollowUI::OnAfterFrame()
{
    transform().SetPosition(m_Target->Position());
    Rectangle& place = Flat(*this);
    Vector2 min = place.OffsetMin(), max = place.OffsetMax();
    for (int axis = 0; axis < 2; ++axis)
        if (const float beyond = min[axis] < 0 ? min[axis] : std::max(max[axis], 0.f); beyond != 0) {
            min[axis] -= beyond;
            max[axis] -= beyond;
        }
    place.SetOffsets(min, max);
}
