#include "Sideways.h"
#include "engine/ui/Canvas.h"

REGISTER(SidewaysWords)
REGISTER(SidewaysSize)
REGISTER(SidewaysPlace)

// How much longer a line is than in portrait orientation. 1 on a television, whose canvas is designed for landscape.
static float RoomSideways(const Component& component)
{
    const Ref<Canvas> canvas = component.object->InParents<Canvas>();
    if (!canvas || canvas->Size().x <= canvas->Size().y)
        return 1;
    return std::max(1.f, canvas->referenceResolution.y / canvas->referenceResolution.x);
}

void SidewaysWords::OnFrame() { object->Get<Label>()->maxSize = m_UprightSize * RoomSideways(*this); }

void SidewaysSize::OnFrame() { transform().SetLocalScale(Vector3(RoomSideways(*this) > 1 ? m_Size : 1)); }

void SidewaysPlace::OnFrame() { Height() = m_Upright + (RoomSideways(*this) > 1 ? m_Higher : 0); }
