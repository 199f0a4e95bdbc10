#include "ObjectActions.h"
#include "game/foundation/Extensions.h"

REGISTER(EnableGameObjectAction)
REGISTER(DisableGameObjectAction)
REGISTER(EnableMonoBehaviourAction)
REGISTER(DisableMonoBehaviourAction)
REGISTER(EnableRendererAction)
REGISTER(EnableLightAction)
REGISTER(ChangeLightColorAction)
REGISTER(ChangeMaterialAction)
REGISTER(PlayParticleSystemAction)
REGISTER(RandomGameObjectEnablerAction)
REGISTER(DestroyGameObjectAction)
REGISTER(AnyActionAction)
REGISTER(DebugAction)
REGISTER(ResetActionsAction)
REGISTER(ResetConditionAction)

// Objects

void EnableGameObjectAction::OnCreate()
{
    BaseAction::OnCreate();
    m_StatesWhenActivated.Keep(m_TargetObjects);
}

void EnableGameObjectAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    if (m_OnlyExecuteOnChanged && m_Toggle)
        return;
    BaseAction::PerformAction(triggeringObject);
    m_StatesWhenActivated.Switch(m_TargetObjects, true);
}

void EnableGameObjectAction::Revert(Ref<SceneObject> triggeringObject)
{
    if (m_OnlyExecuteOnChanged && !m_Toggle)
        return;
    BaseAction::Revert(triggeringObject);
    m_StatesWhenActivated.Restore(m_TargetObjects);
}

void DisableGameObjectAction::OnCreate()
{
    BaseAction::OnCreate();
    m_StatesWhenDeactivated.Keep(m_TargetObjects);
}

void DisableGameObjectAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    if (!m_OnlyExecuteOnChanged || !m_Toggle) {
        BaseAction::PerformAction(triggeringObject);
        m_StatesWhenDeactivated.Switch(m_TargetObjects, false);
    }
    if (m_DisableCollided && triggeringObject)
        triggeringObject->SetActive(false);
}

void DisableGameObjectAction::Revert(Ref<SceneObject> triggeringObject)
{
    if (!m_OnlyExecuteOnChanged || m_Toggle) {
        BaseAction::Revert(triggeringObject);
        m_StatesWhenDeactivated.Restore(m_TargetObjects);
    }
    if (m_DisableCollided && triggeringObject)
        triggeringObject->SetActive(true);
}

// Components

void EnableMonoBehaviourAction::OnCreate()
{
    BaseAction::OnCreate();
    m_StatesWhenActivated.Keep(m_TargetBehaviours);
}

void EnableMonoBehaviourAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_StatesWhenActivated.Switch(m_TargetBehaviours, true);
}

void EnableMonoBehaviourAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    if (m_ForceRevertToDisabled)
        FormerStates::SetAll(m_TargetBehaviours, false);
    else
        m_StatesWhenActivated.Restore(m_TargetBehaviours);
}

void DisableMonoBehaviourAction::OnCreate()
{
    BaseAction::OnCreate();
    m_StatesWhenDeactivated.Keep(m_TargetBehaviours);
}

void DisableMonoBehaviourAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_StatesWhenDeactivated.Switch(m_TargetBehaviours, false);
}

void DisableMonoBehaviourAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    if (m_ForceRevertToEnabled)
        FormerStates::SetAll(m_TargetBehaviours, true);
    else
        m_StatesWhenDeactivated.Restore(m_TargetBehaviours);
}

void EnableRendererAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_TargetRenderer->SetEnabled(true);
}

void EnableRendererAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    m_TargetRenderer->SetEnabled(false);
}

void EnableLightAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_TargetLight->SetEnabled(true);
}

void EnableLightAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    m_TargetLight->SetEnabled(false);
}

// Appearance

void ChangeLightColorAction::OnCreate()
{
    BaseAction::OnCreate();
    m_OriginalColor = m_TargetObject->color;
}

void ChangeLightColorAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_TargetObject->color = m_ChangeToColor;
}

void ChangeLightColorAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    m_TargetObject->color = m_OriginalColor;
}

void ChangeMaterialAction::OnCreate()
{
    BaseAction::OnCreate();
    const Ref<Renderer> renderer = m_TargetObject->Get<Renderer>();
    if (renderer && m_MaterialIdOnTarget >= 0 && m_MaterialIdOnTarget < static_cast<int>(renderer->MaterialCount()))
        m_OriginalMaterial = renderer->MaterialToDraw(m_MaterialIdOnTarget);
}

void ChangeMaterialAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    SetMaterial(m_ChangeToMaterial);
}

void ChangeMaterialAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    SetMaterial(m_OriginalMaterial);
}

void ChangeMaterialAction::SetMaterial(Ref<Material> material)
{
    if (!m_OriginalMaterial)
        return;
    const Ref<Renderer> renderer = m_TargetObject->Get<Renderer>();
    std::vector<Ref<Material>> materials = renderer->materials();
    materials[m_MaterialIdOnTarget] = material;
    renderer->SetMaterials(materials);
}

void PlayParticleSystemAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_Target->Play();
}

void PlayParticleSystemAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    m_Target->Stop();
}

void RandomGameObjectEnablerAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    if (m_DisableAllFirst)
        FormerStates::SetAll(m_TargetObjects, false);
    std::vector<Ref<SceneObject>> choice = m_TargetObjects;
    if (m_DifferentObject)
        std::erase(choice, m_LastEnabled);
    const Ref<SceneObject> shown = RandomOf(choice.empty() ? m_TargetObjects : choice);
    if (!shown)
        return;
    shown->SetActive(true);
    m_ObjectsEnabled.push_back(shown);
    m_LastEnabled = shown;
}

void RandomGameObjectEnablerAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    FormerStates::SetAll(std::exchange(m_ObjectsEnabled, {}), false);
}

// Other actions

void DestroyGameObjectAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    std::vector<Ref<SceneObject>> doomed = m_DestroyGameObjects;
    if (m_DestroyTriggeringObject)
        doomed.insert(doomed.begin(), triggeringObject);
    for (const Ref<SceneObject>& one : doomed)
        if (one) {
            BRMonoBehaviour::CleanUpBRMonoBehaviours(*one);
            Destroy(one);
        }
}

void AnyActionAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    m_Action();
}

void AnyActionAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    m_RevertAction();
}

void DebugAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    Log::Write(LogKind::Log, m_LogMessage, this);
}

void ResetActionsAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    for (const Ref<BaseAction>& action : m_ActionList)
        if (action)
            action->ResetAction();
}

void ResetConditionAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    if (m_ConditionToReset)
        m_ConditionToReset->ResetCondition();
}
