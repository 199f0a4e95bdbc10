#include "ServerPlayer.h"

// How a player looks and moves.

static void With(const SceneObject& player, const std::function<void(Animator&)>& action)
{
    if (const Ref<Animator> animator = player.InChildren<Animator>()) // missing: BasePuppetBehaviour.TargetAnimator
        action(*animator);
}

void ServerPlayer::SetAnimationTrigger(const std::string& name)
{
    With(*object, [&](Animator& animator) { animator.SetTrigger(name); });
}
void ServerPlayer::ResetAnimationTrigger(const std::string& name)
{
    With(*object, [&](Animator& animator) { animator.ResetTrigger(name); });
}
void ServerPlayer::SetAnimationParameter(const std::string& name, int value)
{
    With(*object, [&](Animator& animator) { animator.SetInteger(name, value); });
}
void ServerPlayer::SetAnimationParameter(const std::string& name, float value)
{
    With(*object, [&](Animator& animator) { animator.SetFloat(name, value); });
}
void ServerPlayer::SetAnimationParameter(const std::string& name, bool value)
{
    With(*object, [&](Animator& animator) { animator.SetBool(name, value); });
}

void ServerPlayer::ShowIntro(int introId)
{
    ResetAllAnimationTriggers();
    SetAnimationTrigger(Format("Intro {0}", introId));
}

void ServerPlayer::RefreshRenderers() { m_Renderers = object->AllInChildren<Renderer>(true); }

void ServerPlayer::SetRenderersTurnedOn(bool on)
{
    m_RenderersTurnedOn = on;
    for (const Ref<Renderer>& renderer : m_Renderers)
        if (renderer)
            renderer->SetEnabled(on);
}

void ServerPlayer::SetProps(std::vector<EAvatarPropId> propIds)
{
    playerData->SetProps(std::move(propIds)); // missing: AvatarPropContainer: takes off the old ones and puts on these
}
