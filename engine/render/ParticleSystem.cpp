#include "ParticleSystem.h"
#include "Camera.h"
#include "engine/physics/Physics.h"
#include "Gl.h"
#include "Graphics.h"
#include "Surroundings.h"

namespace engine {
REGISTER(ParticleSystem, Play, Stop)

static std::vector<ParticleSystem*> particleSystems; // in the order of enabling

void ParticleSystem::OnEnable()
{
    Renderer::OnEnable();
    particleSystems.push_back(this);
    m_Random = Random(Random::NewSeed());
    m_LastPosition = transform().Position();
    if (playsOnEnable)
        Play(false);
}

void ParticleSystem::OnDisable()
{
    Renderer::OnDisable();
    std::erase(particleSystems, this);
    m_Particles.clear();
    m_IsPlaying = false;
}

static std::vector<Ref<ParticleSystem>> SystemsBelow(const ParticleSystem& system)
{
    std::vector<Ref<ParticleSystem>> all = system.object->AllInChildren<ParticleSystem>();
    std::erase(all, Ref<ParticleSystem>(const_cast<ParticleSystem&>(system)));
    return all;
}

void ParticleSystem::Play(bool withChildren)
{
    if (!m_IsPlaying) {
        m_IsPlaying = true;
        m_Time = 0;
        m_Due = 0;
        m_LastPosition = transform().Position();
    }
    if (withChildren)
        for (const Ref<ParticleSystem>& system : SystemsBelow(*this))
            system->Play(false);
}

void ParticleSystem::Stop(bool withChildren)
{
    m_IsPlaying = false;
    if (withChildren)
        for (const Ref<ParticleSystem>& system : SystemsBelow(*this))
            system->Stop(false);
}

bool ParticleSystem::IsAlive(bool withChildren) const
{
    if (m_IsPlaying || !m_Particles.empty())
        return true;
    if (withChildren)
        for (const Ref<ParticleSystem>& system : SystemsBelow(*this))
            if (system->IsAlive(false))
                return true;
    return false;
}

void ParticleSystem::AdvanceAll()
{
    const std::vector<ParticleSystem*> now = particleSystems;
    for (ParticleSystem* system : now)
        system->Advance(Time::delta);
    const std::vector<Ref<ParticleSystem>> heard(now.begin(), now.end()); // hooks may destroy systems
    for (const Ref<ParticleSystem>& system : heard)
        if (system && !system->m_Hits.empty())
            system->TellHits();
}

void ParticleSystem::Advance(float seconds)
{
    if (seconds <= 0)
        return;
    for (Particle& particle : m_Particles)
        Move(particle, seconds);
    std::erase_if(m_Particles, [](const Particle& particle) { return particle.age >= particle.life; });
    if (m_IsPlaying)
        Emit(seconds);
    m_LastPosition = transform().Position();
}

void ParticleSystem::Emit(float seconds)
{
    if (m_Time == 0) // many systems are moved to their position only after Play
        m_LastPosition = transform().Position();
    const float before = m_Time - startDelay;
    m_Time += seconds;
    const float now = m_Time - startDelay, cycle = std::max(duration, .01f);
    if (now < 0)
        return;
    const float from = std::max(before, 0.f), end = (std::floor(from / cycle) + 1) * cycle; // when looping stops, finish the cycle
    const Vector3 here = transform().Position(), way = here - m_LastPosition;
    if (emits) {
        const int started = before < 0 || (before == 0 && startDelay == 0) ? 1 : 0;
        const int cycles = loop ? static_cast<int>(now / cycle) - static_cast<int>(from / cycle) : 0;
        for (int i = 0; i < burst * (started + cycles); ++i)
            Add(here, 0);
        const float active = loop ? seconds : std::clamp(end - from, 0.f, seconds);
        m_Due += rateOverTime * active + (active > 0 ? rateOverDistance * glm::length(way) : 0);
        const int due = static_cast<int>(m_Due);
        m_Due -= due;
        for (int i = 0; i < due; ++i) { // spread them along the object's path in this frame, or fast effects would leave clumps
            const float part = (i + 1.f) / due;
            Add(m_LastPosition + way * part, seconds * (1 - part));
        }
    }
    if (!loop && now >= end)
        m_IsPlaying = false;
}

void ParticleSystem::Add(Vector3 at, float age)
{
    constexpr size_t most = 2000;
    if (m_Particles.size() >= most)
        return;
    Random& random = m_Random;
    const Quaternion turn = transform().Rotation();
    const float scale = std::abs(transform().WorldScale().x);
    Particle particle;
    Vector3 direction = random.OnSphere();
    particle.position = at + turn * (Vector3(random.Range(-.5f, .5f), random.Range(-.5f, .5f), random.Range(-.5f, .5f)) * box * scale);
    if (ring >= 0) {
        const float angle = random.Range(0.f, 2 * Pi);
        direction = cone < 0 ? Vector3(std::cos(angle), 0, std::sin(angle)) : turn * Vector3(std::cos(angle), std::sin(angle), 0);
        particle.position += direction * (ring * scale);
    }
    if (cone >= 0)
        direction = Normalize(turn * Forward + direction * std::tan(glm::radians(std::min(cone, 89.f))) * std::sqrt(random.Value()));
    particle.velocity = direction * (startSpeed * scale * random.Range(.7f, 1.15f));
    particle.life = std::max(startLifetime, .01f) * random.Range(.8f, 1.1f);
    particle.size = scale * random.Range(.8f, 1.2f);
    particle.color = startColors.empty() ? Color() : startColors[random.Range(0, startColors.size())];
    particle.axis = random.OnSphere();
    particle.angle = random.Range(0.f, 2 * Pi);
    particle.spin = random.Range(-1.f, 1.f) * (shape == Shape::Confetti ? 6 : shape == Shape::Star ? 2 : .6f);
    m_Particles.push_back(particle);
    Move(m_Particles.back(), age);
}

void ParticleSystem::Move(Particle& particle, float seconds)
{
    particle.age += seconds;
    particle.velocity += Physics::gravity * (gravity * seconds);
    particle.velocity *= std::max(0.f, 1 - drag * seconds);
    particle.angle += particle.spin * seconds;
    const Vector3 from = particle.position;
    particle.position += particle.velocity * seconds;
    RayHit hit;
    if (!hits || !Physics::CastLine(from, particle.position, hit, AllLayers, Triggers::Ignore) || !hit.collider)
        return;
    m_Hits.emplace_back(Ref<SceneObject>(hit.collider->object), ParticleHit{hit.point, hit.normal});
    particle.age = particle.life; // the particle ends where it lands
}

// One call for each object that was hit, in the order of the first hits.
void ParticleSystem::TellHits()
{
    std::vector<std::pair<Ref<SceneObject>, std::vector<ParticleHit>>> objects;
    for (const auto& [other, hit] : std::exchange(m_Hits, {})) {
        auto found = std::find_if(objects.begin(), objects.end(), [&](const auto& entry) { return entry.first == other; });
        if (found == objects.end())
            found = objects.insert(found, {other, {}});
        found->second.push_back(hit);
    }
    for (const auto& [other, all] : objects)
        for (const Ref<Component>& component : object->GetAll<Component>())
            if (other && component)
                Guard(component.Get(), "OnParticleHits", [&] { component->OnParticleHits(*other, all); });
}

Bounds ParticleSystem::WorldBounds() const
{
    if (m_Particles.empty())
        return Renderer::WorldBounds();
    Vector3 least(Infinity), most(-Infinity);
    for (const Particle& particle : m_Particles) {
        least = glm::min(least, particle.position);
        most = glm::max(most, particle.position);
    }
    const float size = std::max(startSize, endSize) * 1.2f;
    return Bounds::FromTo(least - size, most + size);
}

static constexpr std::array particleWords{"PUFF", "LIGHT", "SPARK", "STAR", "CONFETTI", "RING", "POP", "DROP", "BUBBLE"};

void gl::CompileEffectShaders()
{
    for (const std::string word : particleWords)
        Shader::Load("particle")->With(word + " LINEAR")->StartCompiling();
    for (const char* defines : {"LINEAR", "CORD LINEAR", "TRAIL LINEAR"})
        Shader::Load("ribbon")->With(defines)->StartCompiling();
}

Ref<Material> ParticleSystem::ModelMaterial(size_t) const
{
    static std::array<Ref<Material>, particleWords.size()> materials;
    Ref<Material>& material = materials[static_cast<size_t>(shape)];
    if (!material) {
        material = New<Material>(Shader::Load("particle")->With(particleWords[static_cast<size_t>(shape)]));
        material->name = "Particle";
    }
    return material;
}

// How visible a particle is, 0 … 1: solid particles grow and shrink by this factor, light fades in and out.
static float Presence(float age) { return std::min(1.f, age * 12 + .2f) * (1 - std::max(0.f, age * 5 - 4)); }
static bool IsSolid(ParticleSystem::Shape shape)
{
    using enum ParticleSystem::Shape;
    return shape == Puff || shape == Star || shape == Confetti || shape == Drop;
}

Color ParticleSystem::ColorOf(const Particle& particle) const
{
    const float t = particle.age / particle.life;
    Color color = particle.color * startColor;
    if (!colorOverLifetime.keys.empty())
        return color * colorOverLifetime.Evaluate(t);
    if (!IsSolid(shape))
        color.a *= shape == Shape::Light ? (1 - t) * Presence(t) : Presence(t);
    return color;
}

void ParticleSystem::DrawTransparent(const View& view)
{
    const Ref<Material> material = MaterialToDraw(0);
    if (!material)
        return;
    const Theme& theme = Surroundings::Current();
    const Vector3 toSun = Normalize(theme.sunFrom);
    std::vector<Quad> quads(m_Particles.size());
    for (size_t i = 0; i < quads.size(); ++i) {
        const Particle& particle = m_Particles[i];
        const float t = particle.age / particle.life;
        const float half = particle.size * (endSize < 0 ? startSize : Lerp(startSize, endSize, t)) * (IsSolid(shape) ? Presence(t) : 1);
        Vector3 right = view.right, up = view.up;
        Color color = ColorOf(particle) * material->color;
        if (shape == Shape::Confetti) { // paper that turns in the light
            const Quaternion turn = AngleAxis(glm::degrees(particle.angle), particle.axis);
            right = turn * Right;
            up = turn * Up;
            const float light = .85f + .25f * std::abs(glm::dot(turn * Forward, toSun));
            color = {color.r * light, color.g * light, color.b * light, color.a};
        } else if (shape == Shape::Ring) { // lies flat on the surface that the effect stands on
            right = transform().Right();
            up = transform().Up();
        } else if (shape != Shape::Puff && shape != Shape::Light) {
            const float c = std::cos(particle.angle), s = std::sin(particle.angle);
            right = view.right * c + view.up * s;
            up = view.up * c - view.right * s;
        }
        // Move the particle towards the camera by about its own size and shrink it to match, so that floors don't cut it.
        const Vector3 way = view.eye - particle.position;
        const float far = std::max(glm::length(way), half * 3),
                    nearer = (shape == Shape::Ring || shape == Shape::Pop ? .05f : half * 1.3f) / far;
        const Vector3 at = particle.position + way * nearer;
        right *= half * (1 - nearer);
        up *= half * (1 - nearer);
        quads[i].corners = {at - right - up, at - right + up, at + right + up, at + right - up};
        quads[i].lower = quads[i].upper = color;
        quads[i].shape = {t, glow, particle.angle, 0};
    }
    Graphics::DrawQuads(quads, material, view.worldToClip);
}
}
