#include "FrightenedFur.h"
#include "engine/render/Renderer.h"

REGISTER(FrightenedFur)

void FrightenedFur::OnAfterFrame()
{
    if (m_Fright == m_Shown)
        return;
    m_Shown = m_Fright;
    Renderer& body = *object->Get<Renderer>();
    const float light = m_Pallor * m_Fright;
    body.propertyBlock.Set("_EmissionColor", Color(light, light, light));
    body.propertyBlock.Set("_FurLength", glm::mix(body.MaterialToDraw(0)->Get<float>("_FurLength"), m_Length, m_Fright));
}
