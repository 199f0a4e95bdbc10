#include "FloaterVisionCone.h"
#include "engine/data/Mesh.h"

REGISTER(FloaterVisionCone)

constexpr int Rays = 12; // number of rays that form the mesh of the light

void FloaterVisionCone::OnCreate()
{
    BRGameObject::OnCreate();
    m_Ahead = transform().Forward();
    m_Light->SetActive(false);

    const Ref<Mesh> mesh = m_Water->mesh = New<Mesh>();
    mesh->vertices.resize(2 * (Rays + 1));
    mesh->normals.assign(mesh->vertices.size(), Up);
    mesh->looks.resize(mesh->vertices.size());
    // Texture coordinates: u runs across the light and v back to the guard, so that the material makes the borders shine.
    for (int ray = 0; ray <= Rays; ++ray)
        for (const float far : {1.f, 0.f})
            mesh->uv[0].emplace_back(static_cast<float>(ray) / Rays, far);
    for (uint32_t near = 0; near < 2 * Rays; near += 2)
        mesh->triangles.insert(mesh->triangles.end(), {near, near + 1, near + 3, near, near + 3, near + 2});
    mesh->parts = {{"Guard light", 0, static_cast<uint32_t>(mesh->triangles.size())}};
    ShineOnWater();
}

void FloaterVisionCone::OnDestroy()
{
    BRGameObject::OnDestroy();
    Destroy(m_Water->mesh);
}

void FloaterVisionCone::LookTo(float angle)
{
    m_Angle = angle;
    transform().SetRotation(LookRotation(Euler({0, angle, 0}) * m_Ahead));
    ShineOnWater();
}

// Updates the mesh of the light, which ends at the edge of the water in each direction.
void FloaterVisionCone::ShineOnWater()
{
    Mesh& mesh = *m_Water->mesh;
    for (int ray = 0; ray <= Rays; ++ray) {
        const float aside = Lerp(-m_HalfAngle, m_HalfAngle, static_cast<float>(ray) / Rays);
        const Vector3 way = Euler({0, aside, 0}) * Forward, fromHim = Euler({0, m_Angle, 0}) * way;
        const float begins = m_WaterBegins / fromHim.z, ends = (m_WaterBegins + m_WaterSize.z) / fromHim.z;
        mesh.vertices[2 * ray] = way * begins;
        mesh.vertices[2 * ray + 1] = way * std::min(ends, m_WaterSize.x / 2 / std::max(std::abs(fromHim.x), .001f));
    }
    ++mesh.version;
}

float FloaterVisionCone::AngleTo(Vector3 place) const
{
    const Vector3 way = place - transform().Position();
    return SignedAngle(m_Ahead, {way.x, 0, way.z}, Up);
}

void FloaterVisionCone::ShineFromEye()
{
    constexpr float reaches = 5; // metres in front of the guard
    m_Beam->positions = {m_Eye->Position(), transform().ToWorldPoint({0, 0, reaches})};
}

void FloaterVisionCone::Warn()
{
    m_Changing.Stop();
    m_Changing = StartRoutine(WarnCR());
}

void FloaterVisionCone::ChangeState(eVisionConeState state)
{
    m_Changing.Stop();
    m_Light->SetActive(true);
    m_Changing = StartRoutine(ChangeStateCR(state, m_StateColorTransitionTime));
}

void FloaterVisionCone::FadeOut()
{
    m_Changing.Stop();
    m_VisionConeState = eVisionConeState::Inactive;
    m_IsShown = false;
    if (Shines())
        m_Changing = StartRoutine(FadeOutCR());
}

Routine FloaterVisionCone::WarnCR()
{
    // Paler, but not more transparent, because yellow would look khaki on the water
    const Color pale = Lerp(m_InactiveColor, Color(1, 1, 1, m_InactiveColor.a), .6f);
    m_IsShown = true;
    m_Light->SetActive(true);
    const double until = Time::game + m_InactiveTime - m_StateColorTransitionTime;
    for (bool shines = true; Time::game < until; shines = !shines) {
        Tint(shines ? m_InactiveColor : pale);
        co_await Seconds(m_InactiveBlinkPeriod);
    }
    co_await ChangeStateCR(eVisionConeState::Active, m_StateColorTransitionTime);
}

Routine FloaterVisionCone::ChangeStateCR(eVisionConeState state, float duration)
{
    const Color from = m_Color, to = ColorOf(state);
    for (float passed = 0; passed < duration; passed += Time::delta) {
        Tint(Lerp(from, to, passed / duration));
        co_await NextFrame();
    }
    Tint(to);
    m_VisionConeState = state;
}

Routine FloaterVisionCone::FadeOutCR()
{
    constexpr float takes = .5f; // seconds
    const Color from = m_Color;
    for (float passed = 0; passed < takes; passed += Time::delta) {
        Tint(from.WithAlpha(from.a * (1 - passed / takes)));
        co_await NextFrame();
    }
    m_Light->SetActive(false);
}

Color FloaterVisionCone::ColorOf(eVisionConeState state) const
{
    using enum eVisionConeState;
    return state == Active ? m_ActiveColor : state == Busted ? m_BustedColor : m_InactiveColor;
}

void FloaterVisionCone::Tint(Color color)
{
    m_Color = color;
    m_Water->propertyBlock.Set("_Color", color);
    m_Beam->startColor = color.WithAlpha(std::min(1.f, color.a * 1.5f));
    m_Beam->endColor = color.WithAlpha(0);
}
