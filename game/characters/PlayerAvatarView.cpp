#include "PlayerAvatarView.h"
#include "AvatarCustomizeProps.h"
#include "engine/render/Camera.h"
#include "game/foundation/D.h"
#include "game/framework/players/ServerPlayer.h"
#include "PlayerRenderers.h"

REGISTER(PlayerAvatarView, EnableAllRenderers)

void PlayerAvatarView::OnFirstFrame()
{
    if (const auto player = object->InParents<ServerPlayer>())
        for (const auto& renderer : object->AllInChildren<PlayerMaterialRenderer>(true))
            renderer->SetPlayer(player->playerData);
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

std::optional<Rect> PlayerAvatarView::FaceInPicture() const
{
    constexpr Vector3 middle{0, .2f, .05f}; // metres from the head's joint, at natural size
    constexpr float radius = .24f;
    const Ref<Camera> camera = Camera::Main();
    if (!m_Head)
        if (const auto head = AvatarSkeletonInfo::GetBoneInCharacter(*object, AvatarSkeletonInfo::SkeletonBones::HEAD))
            m_Head = head->transform();
    if (!camera || !m_Head || !m_RenderersEnabled || !object->IsActive())
        return {};
    const float size = transform().WorldScale().y;
    const Vector3 face = m_Head->Position() + m_Head->Rotation() * middle * size;
    const Vector3 corner = (camera->transform().Right() + camera->transform().Up()) * (radius * size);
    const Vector3 least = camera->WorldToViewport(face - corner), most = camera->WorldToViewport(face + corner);
    if (least.z <= 0)
        return {}; // behind the camera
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
