#include "AnimationActions.h"
#include "game/foundation/CustomEases.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"

REGISTER(AnimParamBoolAction)
REGISTER(AnimParamFloatAction)
REGISTER(AnimParamTriggerAction)
REGISTER(RandomAnimParamTriggerAction)

// Flags

void AnimParamBoolAction::OnCreate()
{
    BaseAction::OnCreate();
    if (!m_Animator)
        m_Animator = object->Get<Animator>();
}

void AnimParamBoolAction::PerformAction(Ref<SceneObject>)
{
    if (m_BoolParams.empty())
        D::CoreWarning(object->name + ": No bool params available, not setting anything.");
    SetParameters(m_SetValue);
}

void AnimParamBoolAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    SetParameters(!m_SetValue);
}

void AnimParamBoolAction::SetParameters(bool value) const
{
    for (const std::string& name : m_BoolParams)
        m_Animator->SetBool(name, value);
}

// Numbers

void AnimParamFloatAction::OnCreate()
{
    BaseAction::OnCreate();
    if (!m_Animator)
        m_Animator = object->Get<Animator>();
}

void AnimParamFloatAction::PerformAction(Ref<SceneObject>)
{
    if (m_FloatParams.empty())
        D::CoreWarning(object->name + ": No float params available, not setting anything.");
    for (const std::string& name : m_FloatParams)
        m_originalParamValues[name] = m_Animator->GetFloat(name);
    if (m_FloatAnimParamMode == eFloatParamAnimMode::OneValue) {
        SetParameters(m_SetValue);
        return;
    }
    m_RunningCurve.Stop();
    m_RunningCurve = StartRoutine(ChangeCR());
}

Routine AnimParamFloatAction::ChangeCR()
{
    float progress = 0;
    while (progress < 1) {
        progress = m_CurveDuration > 0 ? progress + Time::delta / m_CurveDuration : 1;
        SetParameters(m_CurveValueSpan.x + m_ValueCurve.Evaluate(progress) * (m_CurveValueSpan.y - m_CurveValueSpan.x));
        co_await NextFrame();
    }
}

void AnimParamFloatAction::SetParameters(float value) const
{
    for (const std::string& name : m_FloatParams)
        m_Animator->SetFloat(name, value);
}

void AnimParamFloatAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    m_RunningCurve.Stop();
    for (const auto& [name, value] : m_originalParamValues)
        m_Animator->SetFloat(name, value);
}

// Triggers

void AnimParamTriggerAction::OnCreate()
{
    BaseAction::OnCreate();
    if (!m_Animator && !m_AnimatorGameObject)
        m_Animator = object->Get<Animator>();
    if (!m_AnimatorGameObject)
        m_AllAnimators = {m_Animator};
    else
        m_AllAnimators =
            m_IncludeAllChildAnimator ? m_AnimatorGameObject->AllInChildren<Animator>() : m_AnimatorGameObject->GetAll<Animator>();
    if (m_FetchAllTriggers && m_Animator)
        m_AnimationTriggers = TriggersOf(*m_Animator);
}

void AnimParamTriggerAction::PerformAction(Ref<SceneObject>)
{
    if (m_AnimationTriggers.empty())
        D::CoreWarning(object->name + ": No animation triggers available, not triggering anything.");
    else if (m_TriggerOneRandom)
        SetAnimationTrigger(RandomOf(m_AnimationTriggers));
    else
        for (const std::string& name : m_AnimationTriggers)
            SetAnimationTrigger(name);
}

void AnimParamTriggerAction::SetAnimationTrigger(const std::string& name) const
{
    for (const Ref<Animator>& animator : m_AllAnimators)
        if (animator && ContainsParam(*animator, name))
            animator->SetTrigger(name);
}

void RandomAnimParamTriggerAction::PerformAction(Ref<SceneObject> triggeringObject)
{
    BaseAction::PerformAction(triggeringObject);
    animTrigger->TriggerRandomAnim();
}

void RandomAnimParamTriggerAction::Revert(Ref<SceneObject> triggeringObject)
{
    BaseAction::Revert(triggeringObject);
    animTrigger->RevertTrigger();
}
