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
    const Color belly = calm.Get<Color>("_SecondColor"); // its own light tone: everybody still sees who it is
    const float light = m_Pallor * m_Fright;
    body.propertyBlock.Set("_EmissionColor", Color(belly.r * light, belly.g * light, belly.b * light));
    body.propertyBlock.Set("_FurLength", glm::mix(calm.Get<float>("_FurLength"), m_Length, m_Fright));
}
