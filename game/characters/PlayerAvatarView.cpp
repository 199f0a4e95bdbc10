#include "PlayerAvatarView.h"
#include "AvatarCustomizeProps.h"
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
