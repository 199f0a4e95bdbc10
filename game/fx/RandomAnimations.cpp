#include "RandomAnimations.h"
#include "game/foundation/D.h"
#include "game/foundation/Extensions.h"

REGISTER(RandomAnimationParamTrigger, TriggerRandomAnim, RevertTrigger)
REGISTER(RandomAnimationReversibleParamTrigger)
REGISTER(RandomAnimParamTriggerGroup, TriggerRandomAnim)
REGISTER(RandomAnimation)
REGISTER(RandomOffset)
REGISTER(RandomTransition)
REGISTER(ParameterRandomizer)

static Random s_LookNumbers(1); // separate numbers, so that visual motion never changes the gameplay

std::vector<std::string> TriggersOf(const Animator& animator)
{
    std::vector<std::string> names;
    for (const Parameter& parameter : animator.Parameters())
        if (parameter.kind == ParameterKind::Trigger)
            names.push_back(parameter.name);
    return names;
}

// Triggers

void RandomAnimationParamTrigger::OnCreate()
{
    BRGameObject::OnCreate();
    if (!m_Animator)
        m_Animator = object->Get<Animator>();
    if (m_FetchAllTriggers && m_Animator)
        m_AnimationTriggers = TriggersOf(*m_Animator);
}

void RandomAnimationParamTrigger::TriggerRandomAnim()
{
    if (m_AnimationTriggers.empty())
        D::CoreWarning(object->name + ": No animation triggers available, not triggering anything.");
    else
        m_Animator->SetTrigger(m_AnimationTriggers[s_LookNumbers.Range(0, static_cast<int>(m_AnimationTriggers.size()))]);
}

void RandomAnimationReversibleParamTrigger::TriggerRandomAnim()
{
    if (!m_RevertTrigger.empty() && !m_AnimationTriggers.empty())
        m_Animator->ResetTrigger(m_RevertTrigger);
    RandomAnimationParamTrigger::TriggerRandomAnim();
}

void RandomAnimationReversibleParamTrigger::RevertTrigger()
{
    for (const std::string& name : m_AnimationTriggers)
        m_Animator->ResetTrigger(name);
    if (m_RevertTrigger.empty())
        D::CoreWarning(object->name + ": No reverse trigger available, not triggering anything.");
    else
        m_Animator->SetTrigger(m_RevertTrigger);
}

void RandomAnimParamTriggerGroup::OnCreate()
{
    BRGameObject::OnCreate();
    if (m_CollectChildrenTriggers)
        m_Triggers = object->AllInChildren<RandomAnimationParamTrigger>();
}

void RandomAnimParamTriggerGroup::TriggerRandomAnim()
{
    if (!m_Triggers.empty())
        m_Triggers[s_LookNumbers.Range(0, static_cast<int>(m_Triggers.size()))]->TriggerRandomAnim();
}

// Random parameters

void RandomAnimation::OnStateEnter(Animator& animator, const StateInfo&, int)
{
    animator.SetFloat("RandomAnimation", static_cast<float>(s_LookNumbers.Range(0, std::max(1, AnimationCount))));
}

void RandomOffset::OnStateEnter(Animator& animator, const StateInfo&, int)
{
    animator.SetFloat(OffsetParameterName, s_LookNumbers.Value());
}

void RandomTransition::OnStateEnter(Animator& animator, const StateInfo&, int)
{
    if (!isStateMachine)
        OnMachineEnter(animator);
}

void RandomTransition::OnMachineEnter(Animator& animator)
{
    animator.SetInteger(RandomParameterName, s_LookNumbers.Range(0, std::max(1, transitionCount)));
}

void ParameterRandomizer::OnStateEnter(Animator& animator, const StateInfo&, int)
{
    for (const std::string& name : ParameterNames)
        animator.SetFloat(name, s_LookNumbers.Value());
}
