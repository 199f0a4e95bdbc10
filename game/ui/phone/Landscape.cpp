#include "Landscape.h"
#include "engine/ui/Canvas.h"

REGISTER(LandscapeTextSize)
REGISTER(LandscapeScale)
REGISTER(LandscapeOffset)

// How much longer a line is than in portrait orientation. 1 on a television, whose canvas is designed for landscape.
static float LandscapeLineRatio(const Component& component)
{
    const Ref<Canvas> canvas = component.object->InParents<Canvas>();
    if (!canvas || canvas->Size().x <= canvas->Size().y)
        return 1;
    return std::max(1.f, canvas->referenceResolution.y / canvas->referenceResolution.x);
}

void LandscapeTextSize::OnFrame() { object->Get<Label>()->maxSize = m_UprightSize * LandscapeLineRatio(*this); }

void LandscapeScale::OnFrame() { transform().SetLocalScale(Vector3(LandscapeLineRatio(*this) > 1 ? m_Size : 1)); }

void LandscapeOffset::OnFrame() { Height() = m_Upright + (LandscapeLineRatio(*this) > 1 ? m_Up : 0); }
