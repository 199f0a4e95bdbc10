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

const Surroundings* Surroundings::Active() { return active.empty() ? nullptr : active.back().Get(); }

const Theme& Surroundings::Current()
{
    static const Theme plain;
    return active.empty() ? plain : *active.back()->m_Theme;
}

float Surroundings::HowFar(const View& view, const Theme& theme)
{
    if (theme.seenFrom <= 0 || active.empty())
        return 1;
    const float distance = glm::dot(active.back()->transform().Position() - view.eye, view.forward); // the same along a course
    return std::clamp(distance / theme.seenFrom, .4f, 4.f);
}

void Surroundings::OnEnable()
{
    m_Theme = Resources::Load<Theme>(theme.empty() ? Resources::world : theme);
    if (!m_Theme)
        m_Theme = Resources::Load<Theme>("beach");
    if (!m_Theme)
        return;
    m_Theme->Colour();
    active.push_back(this);
}

void Surroundings::OnDisable() { std::erase(active, Ref<const Surroundings>(this)); }

void Theme::Colour() const
{
    for (const auto& [name, pair] : colors)
        if (const Ref<Material> material = Resources::Load<Material>(name)) {
            material->color = pair.first;
            material->Set("_SecondColor", pair.second);
        }
}
}
