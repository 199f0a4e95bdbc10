#pragma once
#include "BaseAction.h"
#include "engine/data/Calls.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Surroundings.h"

// Actions that enable, disable or change the appearance of objects and components. Most restore the previous state on `Revert`.

// Remembers which objects or components were enabled before an action changed them.
class FormerStates {
public:
    template<class T>
    void Keep(const std::vector<Ref<T>>& targets)
    {
        m_WereOn.clear();
        for (const Ref<T>& target : targets)
            m_WereOn.push_back(target && IsOn(*target));
    }
    template<class T>
    void Switch(const std::vector<Ref<T>>& targets, bool on)
    {
        Keep(targets);
        for (const Ref<T>& target : targets)
            if (target)
                Set(*target, on);
    }
    template<class T>
    void Restore(const std::vector<Ref<T>>& targets) const
    {
        for (size_t i = 0; i < m_WereOn.size() && i < targets.size(); ++i)
            if (targets[i])
                Set(*targets[i], m_WereOn[i]);
    }
    template<class T>
    static void SetAll(const std::vector<Ref<T>>& targets, bool on)
    {
        FormerStates().Switch(targets, on);
    }

private:
    static bool IsOn(const SceneObject& target) { return target.OwnActive(); }
    static bool IsOn(const Component& target) { return target.IsEnabled(); }
    static void Set(SceneObject& target, bool on) { target.SetActive(on); }
    static void Set(Component& target, bool on) { target.SetEnabled(on); }

    std::vector<bool> m_WereOn;
};

class EnableGameObjectAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    std::vector<Ref<SceneObject>> m_TargetObjects;
    bool m_OnlyExecuteOnChanged = false; // perform and revert only alternately

    FormerStates m_StatesWhenActivated;

    CLASS(EnableGameObjectAction, BaseAction, m_TargetObjects, m_OnlyExecuteOnChanged)
};

class DisableGameObjectAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    std::vector<Ref<SceneObject>> m_TargetObjects;
    bool m_DisableCollided = false; // also disable the object that caused it, whatever m_OnlyExecuteOnChanged says
    bool m_OnlyExecuteOnChanged = false;

    FormerStates m_StatesWhenDeactivated;

    CLASS(DisableGameObjectAction, BaseAction, m_TargetObjects, m_DisableCollided, m_OnlyExecuteOnChanged)
};

class EnableMonoBehaviourAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    std::vector<Ref<Component>> m_TargetBehaviours;
    bool m_ForceRevertToDisabled = false; // whatever their previous state was

    FormerStates m_StatesWhenActivated;

    CLASS(EnableMonoBehaviourAction, BaseAction, m_TargetBehaviours, m_ForceRevertToDisabled)
};

class DisableMonoBehaviourAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    std::vector<Ref<Component>> m_TargetBehaviours;
    bool m_ForceRevertToEnabled = false;

    FormerStates m_StatesWhenDeactivated;

    CLASS(DisableMonoBehaviourAction, BaseAction, m_TargetBehaviours, m_ForceRevertToEnabled)
};

class EnableRendererAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    Ref<Renderer> m_TargetRenderer;
    CLASS(EnableRendererAction, BaseAction, m_TargetRenderer)
};

class EnableLightAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    Ref<Light> m_TargetLight;
    CLASS(EnableLightAction, BaseAction, m_TargetLight)
};

class ChangeLightColorAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    Ref<Light> m_TargetObject;
    Color m_ChangeToColor;

    Color m_OriginalColor;

    CLASS(ChangeLightColorAction, BaseAction, m_TargetObject, m_ChangeToColor)
};

class ChangeMaterialAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    void SetMaterial(Ref<Material> material);

    Ref<SceneObject> m_TargetObject;
    int m_MaterialIdOnTarget = 0; // index, if there are several
    Ref<Material> m_ChangeToMaterial;

    Ref<Material> m_OriginalMaterial;

    CLASS(ChangeMaterialAction, BaseAction, m_TargetObject, m_MaterialIdOnTarget, m_ChangeToMaterial)
};

class PlayParticleSystemAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    Ref<ParticleSystem> m_Target;
    CLASS(PlayParticleSystemAction, BaseAction, m_Target)
};

// Shows a random one of several objects.
class RandomGameObjectEnablerAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override; // hides all that it has shown

private:
    std::vector<Ref<SceneObject>> m_TargetObjects;
    bool m_DisableAllFirst = false;
    bool m_DifferentObject = false; // not the same one as last time, if there is another

    std::vector<Ref<SceneObject>> m_ObjectsEnabled;
    Ref<SceneObject> m_LastEnabled;

    CLASS(RandomGameObjectEnablerAction, BaseAction, m_TargetObjects, m_DisableAllFirst, m_DifferentObject)
};

class DestroyGameObjectAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    bool m_DestroyTriggeringObject = false;
    std::vector<Ref<SceneObject>> m_DestroyGameObjects;
    CLASS(DestroyGameObjectAction, BaseAction, m_DestroyTriggeringObject, m_DestroyGameObjects)
};

// Runs calls that are set up in level files.
class AnyActionAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    CallList m_Action, m_RevertAction;
    CLASS(AnyActionAction, BaseAction, m_Action, m_RevertAction)
};

class DebugAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    std::string m_LogMessage;
    CLASS(DebugAction, BaseAction, m_LogMessage)
};

// Ends the cooldown of other actions.
class ResetActionsAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    std::vector<Ref<BaseAction>> m_ActionList;
    CLASS(ResetActionsAction, BaseAction, m_ActionList)
};

class ResetConditionAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;

private:
    Ref<BaseCondition> m_ConditionToReset;
    CLASS(ResetConditionAction, BaseAction, m_ConditionToReset)
};
