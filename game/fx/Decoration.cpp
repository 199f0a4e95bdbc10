#include "Decoration.h"
#include "engine/data/Mesh.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "game/foundation/D.h"
#include "game/foundation/RandomSpan.h"

REGISTER(AnimateAlpha)
REGISTER(HueColorCycle)
REGISTER(ScrollUV)
REGISTER(pickup_zing)
REGISTER(PRT_Dir_MeteorCorona, SetSpeed)
REGISTER(CustomPost)
REGISTER(OscillateOnAxis)
REGISTER(RotateWithPhysics)
REGISTER(ParameterChanges)
REGISTER(CharacterMapper)

static Random s_DecorationNumbers(1); // separate numbers, so that decoration never changes the gameplay

// Colours

void AnimateAlpha::OnFrame()
{
    const float span = AlphaSpan.y - AlphaSpan.x;
    float alpha = AlphaSpan.x;
    if (span > 0) {
        const float along = static_cast<float>(std::fmod(Time::game * std::abs(AnimationSpeed), 2. * span));
        alpha += along < span ? along : 2 * span - along;
    }
    for (const Ref<MeshRenderer>& renderer : object->AllInChildren<MeshRenderer>())
        for (const Ref<Material>& material : renderer->materials())
            if (material)
                material->color.a = alpha;
    for (const Ref<SpriteRenderer>& picture : object->AllInChildren<SpriteRenderer>())
        picture->color.a = alpha;
}

static float HueOf(Color color) // 0 … 1
{
    const float most = std::max({color.r, color.g, color.b}), range = most - std::min({color.r, color.g, color.b});
    if (range == 0)
        return 0;
    const float sixth = most == color.r   ? (color.g - color.b) / range
                        : most == color.g ? (color.b - color.r) / range + 2
                                          : (color.r - color.g) / range + 4;
    return sixth / 6 - std::floor(sixth / 6);
}

static Color WithHue(Color color, float hue)
{
    const float most = std::max({color.r, color.g, color.b}), least = std::min({color.r, color.g, color.b});
    const auto channel = [&](float shift) {
        const float place = std::fmod(hue * 6 + shift, 6.f);
        return most - (most - least) * Clamp01(std::min(place, 4 - place));
    };
    return {channel(5), channel(3), channel(1), 1};
}

void HueColorCycle::OnFrame()
{
    const Ref<Renderer> renderer = object->Get<Renderer>();
    const Ref<SpriteRenderer> picture = renderer.As<SpriteRenderer>();
    const Ref<Material> material = renderer && !picture ? renderer->material() : nullptr;
    if (!picture && !material)
        return;
    Color& color = picture ? picture->color : material->color;
    const float hue = HueOf(color) + m_CycleRate * Time::delta;
    color = WithHue(color, hue - std::floor(hue));
}

void ScrollUV::OnCreate()
{
    if (const Ref<Renderer> renderer = object->Get<Renderer>(); renderer && renderer->material())
        return;
    Log::Write(LogKind::Warning, "No material found for scroll UV.", this);
    SetEnabled(false);
}

void ScrollUV::OnFrame() { object->Get<Renderer>()->material()->mainTextureOffset += scrollRate * Time::delta; }

void pickup_zing::Wait(double lastZing)
{
    m_NextZing = lastZing + m_ZingDuration + s_DecorationNumbers.Range(m_ZingInterval.x, m_ZingInterval.y);
}

// A band of light that moves across the object, as the camera sees it. Returns a plane, scaled so that a point's signed distance from it is
// 0 in the middle of the band and ±1 at its edges.
static Vector4 Gleam(const Bounds& shape, float progress)
{
    const Ref<Camera> camera = Camera::Main();
    const Vector3 across = camera ? Normalize(camera->transform().Right() + camera->transform().Up() * .5f) : Right;
    const float reach = glm::dot(shape.extents, glm::abs(across)), halfWidth = reach * .1f;
    const float middle = glm::dot(shape.center, across) + (reach + halfWidth) * (2 * progress - 1);
    return Vector4(across, -middle) / std::max(halfWidth, .001f);
}

void PRT_Dir_MeteorCorona::SetSpeed(float speed)
{
    for (const Ref<Material>& material : m_Renderer->materials())
        material->Set("_Speed", 2 * Clamp01(speed));
}

void pickup_zing::OnFrame()
{
    const Ref<Renderer> renderer = object->Get<Renderer>();
    if (Time::game < m_NextZing || !renderer)
        return;
    const float progress = m_ZingDuration > 0 ? static_cast<float>(Time::game - m_NextZing) / m_ZingDuration : 1;
    renderer->propertyBlock.Set("_GleamPlane", progress < 1 ? Gleam(renderer->WorldBounds(), progress) : Vector4(0, 0, 0, 1));
    if (progress >= 1)
        Wait(Time::game - m_ZingDuration);
}

void CustomPost::OnImage(Ref<RenderTexture> from, Ref<RenderTexture> to) { Graphics::Copy(from, to, customPost); }

// Movements

void OscillateOnAxis::OnFirstFrame()
{
    m_StartPosition = transform().Position();
    if (m_StartWithRandomAngle)
        m_Angle = s_DecorationNumbers.Range(0.f, Pi);
    m_LastOffset = Normalize(m_Axis) * (m_Magnitude * std::sin(m_Angle));
}

void OscillateOnAxis::OnFrame()
{
    if (m_Axis == Vector3(0))
        return;
    const Vector3 offset = Normalize(m_Axis) * (m_Magnitude * std::sin(m_Angle));
    transform().SetPosition(b_Additive ? transform().Position() - m_LastOffset + offset : m_StartPosition + offset);
    m_LastOffset = offset;
    m_Angle = std::fmod(m_Angle + Time::delta * m_Period * 2 * Pi, 2 * Pi);
}

void RotateWithPhysics::OnFrame()
{
    const Ref<RigidBody> body = cachedRigidbody();
    if (!body)
        return;
    if (std::abs(glm::dot(body->Rotation(), Euler(m_Angles))) < .999999f) // other code has rotated the body
        m_Angles = EulerAngles(body->Rotation());
    m_Angles += m_RotationSpeedEuler; // accumulated, because angles read back from the rotation would never get past straight down
    body->SetRotation(Euler(m_Angles));
}

// Characters

void ParameterChanges::SetParameter(Animator& animator, const std::string& name)
{
    Log::Write(LogKind::Log, "SetParameter - parameterName: " + name, &animator);
    for (const Parameter& parameter : animator.Parameters())
        if (parameter.name == name && (parameter.kind == ParameterKind::Trigger || parameter.kind == ParameterKind::Bool))
            animator.SetBool(name, true);
}

void CharacterMapper::OnFirstFrame()
{
    constexpr int channel = 2; // of texture coordinates
    const std::vector<Ref<MeshRenderer>> renderers = object->AllInChildren<MeshRenderer>();
    for (const Ref<MeshRenderer>& renderer : renderers)
        if (renderer->mesh)
            renderer->mesh->Prepare();
    float lowest = Infinity, highest = -Infinity;
    const auto forEach = [&](const auto& visit) {
        for (const Ref<MeshRenderer>& renderer : renderers)
            for (size_t i = 0; renderer->mesh && i < renderer->mesh->vertices.size(); ++i)
                visit(*renderer->mesh, i, renderer->transform().ToWorldPoint(renderer->mesh->vertices[i]).y);
    };
    forEach([&](Mesh&, size_t, float height) {
        lowest = std::min(lowest, height);
        highest = std::max(highest, height);
    });
    forEach([&](Mesh& mesh, size_t i, float height) {
        const float share = InverseLerp(lowest, highest, height);
        mesh.colors.resize(mesh.vertices.size());
        mesh.uv[channel].resize(mesh.vertices.size());
        mesh.colors[i] = {share, share, share, 1};
        mesh.uv[channel][i] = {share, .5f};
    });
    for (const Ref<MeshRenderer>& renderer : renderers)
        if (renderer->mesh)
            ++renderer->mesh->version;
}
