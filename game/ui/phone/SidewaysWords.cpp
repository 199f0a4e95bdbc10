#include "SidewaysWords.h"
#include "engine/ui/Canvas.h"

REGISTER(SidewaysWords)

void SidewaysWords::OnFrame()
{
    const Ref<Canvas> canvas = object->InParents<Canvas>();
    if (!canvas)
        return;
    const Vector2 upright = canvas->referenceResolution, screen = canvas->Size(); // a television's is made sideways
    object->Get<Label>()->maxSize = m_UprightSize * (screen.x > screen.y ? std::max(1.f, upright.y / upright.x) : 1);
}
