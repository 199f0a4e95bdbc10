#pragma once
#include "BaseAction.h"
#include "engine/animation/Animator.h"
#include "game/fx/RandomAnimations.h"

// Actions that set animator parameters. Only `RandomAnimParamTriggerAction` counts how often it was performed.

class AnimParamBoolAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    void SetParameters(bool value) const;

    Ref<Animator> m_Animator; // null: the one on its object
    std::vector<std::string> m_BoolParams;
    bool m_SetValue = false;

    CLASS(AnimParamBoolAction, BaseAction, m_Animator, m_BoolParams, m_SetValue)
};

class AnimParamFloatAction : public BaseAction {
public:
    enum class eFloatParamAnimMode { OneValue, ChangeOverTimeWithCurve };

    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override; // restores the previous values
    void OnCreate() override;

private:
    void SetParameters(float value) const;
    Routine ChangeCR();

    Ref<Animator> m_Animator; // null: the one on its object
    std::vector<std::string> m_FloatParams;
    eFloatParamAnimMode m_FloatAnimParamMode = eFloatParamAnimMode::OneValue;
    float m_SetValue = 0;
    ValueCurve m_ValueCurve;
    Vector2 m_CurveValueSpan{0}; // parameter values for 0 and 1 on the curve
    float m_CurveDuration = 0;   // seconds

    RoutineHandle m_RunningCurve;
    std::map<std::string, float> m_originalParamValues;

    CLASS(AnimParamFloatAction, BaseAction, m_Animator, m_FloatParams, m_FloatAnimParamMode, m_SetValue, m_ValueCurve, m_CurveValueSpan,
          m_CurveDuration)
};

class AnimParamTriggerAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    void SetAnimationTrigger(const std::string& name) const;

    Ref<SceneObject> m_AnimatorGameObject;  // if set, use the animators on this object instead of m_Animator
    bool m_IncludeAllChildAnimator = false; // and those on its descendants
    Ref<Animator> m_Animator;               // null: the one on its object
    bool m_FetchAllTriggers = false;        // use all triggers of m_Animator
    bool m_TriggerOneRandom = false;        // false: all of them
    std::vector<std::string> m_AnimationTriggers;

    std::vector<Ref<Animator>> m_AllAnimators;

    CLASS(AnimParamTriggerAction, BaseAction, m_AnimatorGameObject, m_IncludeAllChildAnimator, m_Animator, m_FetchAllTriggers,
          m_TriggerOneRandom, m_AnimationTriggers)
};

class RandomAnimParamTriggerAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;

private:
    Ref<RandomAnimationParamTrigger> animTrigger;
    CLASS(RandomAnimParamTriggerAction, BaseAction, animTrigger)
};
