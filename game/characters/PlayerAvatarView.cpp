#include "PlayerAvatarView.h"
#include "AvatarCustomizeProps.h"
#include "engine/render/Camera.h"
#include "game/foundation/D.h"
#include "game/framework/players/ServerPlayer.h"
#include "PlayerRenderers.h"

REGISTER(PlayerAvatarView, EnableAllRenderers)

static Ref<Transform> Bone(const SceneObject& ape, AvatarSkeletonInfo::SkeletonBones which)
{
    const auto bone = AvatarSkeletonInfo::GetBoneInCharacter(ape, which);
    return bone ? Ref<Transform>(bone->transform()) : nullptr;
}

void PlayerAvatarView::OnFirstFrame()
{
    if (const auto player = object->InParents<ServerPlayer>())
        ApplyPlayerColors<PlayerMaterialRenderer>(player->playerData, *object, true);
}

void PlayerAvatarView::SetAnimationController(Ref<AnimatorController> controller)
{
    if (!controller)
        return D::UIError("Trying to set null animation controller!");
    m_animator->SetController(controller);
}

Ref<Transform> PlayerAvatarView::HangTransform() const
{
    if (!m_hangTransform)
        m_hangTransform = AvatarSkeletonInfo::GetBoneInCharacter(*object, AvatarSkeletonInfo::SkeletonBones::ARM_LOWER_L)->transform();
    return m_hangTransform;
}

std::optional<Rect> PlayerAvatarView::BallInPicture(Vector3 middle, float radius) const
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !m_RenderersEnabled || !object->IsActive())
        return {};
    middle += DrawOffset;
    const Vector3 corner = (camera->transform().Right() + camera->transform().Up()) * (radius * transform().WorldScale().y);
    const Vector3 least = camera->WorldToViewport(middle - corner), most = camera->WorldToViewport(middle + corner);
    if (least.z <= 0)
        return {}; // behind the camera
    return Rect{least.x, least.y, most.x - least.x, most.y - least.y};
}

Ref<Transform> PlayerAvatarView::Head() const
{
    if (!m_Head)
        m_Head = Bone(*object, AvatarSkeletonInfo::SkeletonBones::HEAD);
    return m_Head;
}

static constexpr float headRadius = .24f; // metres at natural size

Vector3 PlayerAvatarView::MiddleOfHead() const
{
    constexpr Vector3 middle{0, .2f, .05f}; // metres from the head's joint, at natural size
    return Head()->Position() + Head()->Rotation() * middle * ScaleOfHead();
}

std::optional<Rect> PlayerAvatarView::FaceInPicture() const
{
    return Head() ? BallInPicture(MiddleOfHead(), headRadius * HeadSize) : std::nullopt;
}

float PlayerAvatarView::LowestOfHead() const { return Head() ? MiddleOfHead().y - headRadius * ScaleOfHead() : Infinity; }
float PlayerAvatarView::HighestOfHead() const { return Head() ? MiddleOfHead().y + headRadius * ScaleOfHead() : -Infinity; }

float PlayerAvatarView::ShowsFaceTo(Vector3 eye) const
{
    const Ref<Transform> head = Head();
    return head ? glm::dot(head->Forward(), Normalize(eye - head->Position())) : 0;
}

Vector3 PlayerAvatarView::Hip() const
{
    if (!m_Hip)
        m_Hip = Bone(*object, AvatarSkeletonInfo::SkeletonBones::PELVIS);
    return (m_Hip ? *m_Hip : transform()).Position();
}

std::optional<Rect> PlayerAvatarView::BodyInPicture() const
{
    constexpr float radius = .22f; // metres around the hip, at natural size
    const auto head = FaceInPicture(), belly = BallInPicture(Hip(), radius);
    if (!head || !belly)
        return {};
    const Vector2 least(std::min(head->x, belly->x), std::min(head->y, belly->y));
    const Vector2 most = glm::max(Vector2(head->x, head->y) + head->Size(), Vector2(belly->x, belly->y) + belly->Size());
    return Rect{least.x, least.y, most.x - least.x, most.y - least.y};
}

void PlayerAvatarView::EnableAllRenderers(bool enable)
{
    m_RenderersEnabled = enable;
    for (const auto& renderer : object->AllInChildren<Renderer>(true)) {
        if (renderer->object->name == "Gubbo_Body")
            renderer->object->SetActive(enable);
        renderer->SetEnabled(enable);
    }
}

void PlayerAvatarView::SetColorAllRenderers(Color color)
{
    for (const auto& renderer : object->AllInChildren<Renderer>(true))
        renderer->propertyBlock.Set("_BaseColorTint", color);
}
