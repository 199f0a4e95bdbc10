#include "Surroundings.h"
#include "engine/data/Resources.h"
#include "Material.h"

namespace engine {
REGISTER(Light)
REGISTER(Theme)
REGISTER(Surroundings)

static std::vector<Ref<const Theme>> activeThemes; // the newest last

const Theme& Surroundings::Current()
{
    while (!activeThemes.empty() && !activeThemes.back())
        activeThemes.pop_back();
    static const Theme plain;
    return activeThemes.empty() ? plain : *activeThemes.back();
}

void Surroundings::OnEnable()
{
    m_Theme = Resources::Load<Theme>(theme.empty() ? Resources::world : theme);
    if (!m_Theme)
        m_Theme = Resources::Load<Theme>("beach");
    if (!m_Theme)
        return;
    m_Theme->Colour();
    activeThemes.push_back(m_Theme);
}

void Surroundings::OnDisable()
{
    const auto found = std::find(activeThemes.rbegin(), activeThemes.rend(), Ref<const Theme>(m_Theme));
    if (found != activeThemes.rend())
        activeThemes.erase(std::next(found).base());
}

void Theme::Colour() const
{
    for (const auto& [name, pair] : colors)
        if (const Ref<Material> material = Resources::Load<Material>(name)) {
            material->color = pair.first;
            material->Set("_SecondColor", pair.second);
        }
}
}
