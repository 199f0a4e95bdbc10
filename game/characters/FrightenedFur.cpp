#include "FrightenedFur.h"
#include "engine/render/Renderer.h"

REGISTER(FrightenedFur)

void FrightenedFur::OnAfterFrame()
{
    if (m_Fright == m_Shown && m_Soot == m_ShownSoot)
        return;
    m_Shown = m_Fright;
    m_ShownSoot = m_Soot;
    Renderer& body = *object->Get<Renderer>();
    const Material& calm = *body.MaterialToDraw(0);
    const Color belly = calm.Get<Color>("_SecondColor"); // its own light tone: everybody still sees who it is
    const float light = m_Pallor * m_Fright;
    body.propertyBlock.Set("_EmissionColor", Color(belly.r * light, belly.g * light, belly.b * light));
    body.propertyBlock.Set("_FurLength", glm::mix(calm.Get<float>("_FurLength"), m_Length, std::max(m_Fright, m_Soot)));
    constexpr float blackest = .12f; // of its light: one still sees a little who it is
    const float left = glm::mix(1.f, blackest, m_Soot);
    for (const char* name : {"_Color", "_SecondColor"}) {
        const Color clean = calm.Get<Color>(name);
        body.propertyBlock.Set(name, Color(clean.r * left, clean.g * left, clean.b * left, clean.a));
    }
}
