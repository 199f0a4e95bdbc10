#include "TrackBinding.h"

namespace engine {
void TrackBinding::Begin()
{
    m_From = target.Read(track->curves.size());
    if (!track->startsFromNow)
        return;
    m_FromNow = track->curves;
    for (size_t i = 0; i < m_FromNow.size(); ++i) {
        m_FromNow[i].keys.insert(m_FromNow[i].keys.begin(), {0, m_From[i]});
        m_FromNow[i].SmoothSlopes();
    }
}

void TrackBinding::Write(double time, float weight, DeferredCalls& calls) const
{
    const auto& curves = m_FromNow.empty() ? track->curves : m_FromNow;
    if (!track->names.empty())
        return target.Write(track->names.at(std::lround(curves[0].Evaluate(time))));
    Vector4 value(0);
    for (size_t i = 0; i < curves.size(); ++i) {
        value[i] = curves[i].Evaluate(time);
        if (weight < 1 && m_FromNow.empty())
            value[i] = m_From[i] + (value[i] - m_From[i]) * weight;
    }
    if (target.GetKind() == AnimatedValue::Kind::Active)
        calls.Add(target, value.x > .5f);
    else
        target.Write(value, curves.size());
}
}
