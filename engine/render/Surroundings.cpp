#include "Surroundings.h"
#include "Camera.h"
#include "engine/data/Resources.h"
#include "Material.h"

namespace engine {
REGISTER(Light)
REGISTER(Theme)
REGISTER(Surroundings)

static std::vector<Light*> enabledLights;

std::span<Light* const> Light::All() { return enabledLights; }
void Light::OnEnable() { enabledLights.push_back(this); }
void Light::OnDisable() { std::erase(enabledLights, this); }

static std::vector<Ref<const Surroundings>> active; // the newest last

using Colors = decltype(Theme::colors);
static Colors ownColors; // original colours of the materials that active themes change

static void Colour(const Colors& colors)
{
    for (const auto& [name, pair] : colors)
        if (const Ref<Material> material = Resources::Load<Material>(name)) {
            ownColors.try_emplace(name, Theme::Pair{material->color, material->Get<Color>("_SecondColor")});
            material->color = pair.first;
            material->Set("_SecondColor", pair.second);
        }
}

const Surroundings* Surroundings::Active() { return active.empty() ? nullptr : active.back().Get(); }

const Theme& Surroundings::Current()
{
    static const Theme plain;
    return active.empty() ? plain : *active.back()->m_Theme;
}

float Surroundings::DistanceScale(const View& view, const Theme& theme)
{
    if (theme.cameraDistance <= 0 || active.empty())
        return 1;
    // Measured along the view direction, so that the result doesn't change when the camera moves sideways.
    const float distance = glm::dot(active.back()->transform().Position() - view.eye, view.forward);
    return std::clamp(distance / theme.cameraDistance, .4f, 4.f);
}

void Surroundings::OnEnable()
{
    m_Theme = Resources::Load<Theme>(theme.empty() ? Resources::world : theme);
    if (!m_Theme)
        m_Theme = Resources::Load<Theme>("beach");
    if (!m_Theme)
        return;
    active.push_back(this);
    ColourMaterials();
}

void Surroundings::OnDisable()
{
    std::erase(active, Ref<const Surroundings>(this));
    ColourMaterials();
}

void Surroundings::ColourMaterials()
{
    Colour(ownColors);
    ownColors.clear();
    for (const Ref<const Surroundings>& one : active)
        Colour(one->m_Theme->colors);
}
}
