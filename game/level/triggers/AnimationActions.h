#pragma once
#include "BaseAction.h"
#include "engine/animation/Animator.h"
#include "game/fx/RandomAnimations.h"

// Tells animators what happens. These do not count how often they were done.

class AnimParamBoolAction : public BaseAction {
public:
    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override;
    void OnCreate() override;

private:
    void SetParameters(bool value) const;

    Ref<Animator> m_Animator; // none: the one on its object
    std::vector<std::string> m_BoolParams;
    bool m_SetValue = false;

    CLASS(AnimParamBoolAction, BaseAction, m_Animator, m_BoolParams, m_SetValue)
};

class AnimParamFloatAction : public BaseAction {
public:
    enum class eFloatParamAnimMode { OneValue, ChangeOverTimeWithCurve };

    void PerformAction(Ref<SceneObject> triggeringObject) override;
    void Revert(Ref<SceneObject> triggeringObject) override; // to what they were
    void OnCreate() override;

private:
    void SetParameters(float value) const;
    Routine ChangeCR();

    Ref<Animator> m_Animator; // none: the one on its object
    std::vector<std::string> m_FloatParams;
    eFloatParamAnimMode m_FloatAnimParamMode = eFloatParamAnimMode::OneValue;
    float m_SetValue = 0;
    ValueCurve m_ValueCurve;
    Vector2 m_CurveValueSpan{0}; // what its 0 and its 1 mean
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

    Ref<SceneObject> m_AnimatorGameObject;  // … or the one on this object …
    bool m_IncludeAllChildAnimator = false; // … and all below it
    Ref<Animator> m_Animator;               // none: the one on its object
    bool m_FetchAllTriggers = false;        // of that one
    bool m_TriggerOneRandom = false;        // else all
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
