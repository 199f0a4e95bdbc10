#include "FrightenedFur.h"
#include "engine/render/Renderer.h"

REGISTER(FrightenedFur)

void FrightenedFur::OnAfterFrame()
{
    if (m_Fright == m_Shown)
        return;
    m_Shown = m_Fright;
    Renderer& body = *object->Get<Renderer>();
    const Material& calm = *body.MaterialToDraw(0);
    const Color belly = calm.Get<Color>("_SecondColor"); // the ape's own light tone, so that players still recognise it
    const float light = m_Pallor * m_Fright;
    body.propertyBlock.Set("_EmissionColor", Color(belly.r * light, belly.g * light, belly.b * light));
    body.propertyBlock.Set("_FurLength", glm::mix(calm.Get<float>("_FurLength"), m_Length, m_Fright));
}
