#include "SmallWidgets.h"

REGISTER(FancyTextModifier)
REGISTER(Wiggle)
REGISTER(UIBreatheTween)
REGISTER(DialTimer)
REGISTER(UICooldownAnimation)
REGISTER(UIGenericAnimationEventHandler, HandleAnimationEvent)

void FancyTextModifier::SetGlow(float size) const
{
    if (const Ref<Label> label = object->Get<Label>()) {
        label->glow = size;
        label->glowColor = m_glowColor;
    }
}

void Wiggle::OnFrame()
{
    static Random numbers(Random::NewSeed());
    if (currentTime > m_SecondsBetweenResample) {
        currentTime = 0;
        destination = {numbers.Range(-m_Amplitude, m_Amplitude), numbers.Range(-m_Amplitude, m_Amplitude), 0};
    }
    if (Time::delta > 0)
        transform().SetLocalPosition(
            SmoothDamp(transform().LocalPosition(), destination, vel, Time::delta * m_MovementTime, Infinity, Time::delta));
    currentTime += Time::delta;
}

void UIBreatheTween::OnEnable()
{
    m_OriginalScale = transform().LocalScale();
    Sequence breath(this);
    breath.Append(ScaleTo(transform(), m_SizeToScale, m_AnimationDuration / 2));
    breath.Append(ScaleTo(transform(), m_OriginalScale, m_AnimationDuration / 2));
    breath.SetLoops(-1);
    m_Tween = breath;
}

void UIBreatheTween::OnDisable()
{
    m_Tween.Kill();
    transform().SetLocalScale(m_OriginalScale);
}

void DialTimer::SetNormalizedValue(float value)
{
    m_Value = Clamp01(value);
    m_FillImg->fill = m_Value;
    m_DialImg->SetRotation(Euler(0, 0, -360 * value));
}

void UICooldownAnimation::OnFrame()
{
    if (m_CurrentTime >= 1)
        m_CurrentTime = 0;
    m_CurrentTime += m_AnimationTime > 0 ? Time::delta / m_AnimationTime : 1;
    object->Get<Image>()->fill = m_CurrentTime;
}
