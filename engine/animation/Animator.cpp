#include "Animator.h"
#include "Playback.h"

namespace engine {
REGISTER(Animator)
REGISTER(StateBehaviour)

static std::vector<Ref<Animator>> animators; // the active ones, in the order in which they were enabled

// Playbacks of replaced controllers, kept until all animators have advanced: the behaviour that replaced one may still be running.
std::vector<std::unique_ptr<Animator::Playback>> Animator::Playback::replaced;

Animator::Animator() = default;
Animator::~Animator() = default;

int Animator::Hash(std::string_view text)
{
    uint32_t hash = 2166136261;
    for (const char c : text)
        hash = (hash ^ static_cast<uint8_t>(c)) * 16777619;
    return hash == 0 || hash == ~0u ? 1 : static_cast<int>(hash); // the ragdoll's control uses 0 and −1 as "none"
}

// Creates the playback when needed, so that everything can be read and set before the object has ever been active.
Animator::Playback* Animator::EnsurePlayback() const
{
    if (!controller)
        return nullptr;
    if (!m_Playback || m_Playback->Controller() != controller) {
        auto playback = std::make_unique<Playback>(const_cast<Animator&>(*this), controller);
        if (m_Playback) {
            playback->ContinueFrom(*m_Playback);
            Playback::replaced.push_back(std::move(m_Playback));
        }
        m_Playback = std::move(playback);
    }
    return m_Playback.get();
}

void Animator::SetController(Ref<AnimatorController> other)
{
    const bool isFirst = !m_Playback;
    controller = other;
    if (Playback* playback = EnsurePlayback(); playback && isFirst && IsActiveAndEnabled())
        playback->Restart();
}
Ref<AnimatorController> Animator::Controller() const { return controller; }

void Animator::OnCreate() { EnsurePlayback(); } // records the rest pose of the objects that it will animate

void Animator::OnEnable()
{
    animators.push_back(*this);
    if (Playback* playback = EnsurePlayback(); playback && !m_WasOnlyDisabled)
        playback->Restart();
    m_WasOnlyDisabled = false;
}

void Animator::OnDisable()
{
    m_WasOnlyDisabled = object->IsActive(); // if true, OnEnable lets the animation continue where it stopped
    std::replace(animators.begin(), animators.end(), Ref<Animator>(this), Ref<Animator>());
}

void Animator::AdvanceAll()
{
    for (size_t i = 0; i < animators.size(); ++i) // clips may enable other animators, which must start in this frame too
        if (Animator* animator = animators[i].Get())
            Guard(animator, "Animator", [&] {
                const Playback* playback = animator->EnsurePlayback();
                if (playback && !playback->IsAsleep())
                    animator->Advance(animator->clock == Clock::Real ? Time::realDelta : Time::delta);
            });
    std::erase_if(animators, [](const Ref<Animator>& animator) { return !animator; });
    Playback::replaced.clear();
}

void Animator::Advance(float seconds)
{
    if (Playback* playback = EnsurePlayback(); playback && object->IsActive())
        playback->Advance(std::max(0.f, seconds), speed);
}

// Parameters

void Animator::SetTrigger(HashedName name)
{
    if (Playback* playback = EnsurePlayback())
        playback->parameters.Set(name, true);
}
void Animator::ResetTrigger(HashedName name)
{
    if (Playback* playback = EnsurePlayback())
        playback->parameters.Set(name, false);
}
void Animator::SetFloat(HashedName name, float value)
{
    if (Playback* playback = EnsurePlayback())
        playback->parameters.Set(name, value);
}
void Animator::SetBool(HashedName name, bool value) { SetFloat(name, value); }
void Animator::SetInteger(HashedName name, int value) { SetFloat(name, value); }
float Animator::GetFloat(HashedName name) const
{
    const Playback* playback = EnsurePlayback();
    return playback ? playback->parameters.Get(name) : 0;
}
bool Animator::GetBool(HashedName name) const { return GetFloat(name) != 0; }
int Animator::GetInteger(HashedName name) const { return std::lround(GetFloat(name)); }

std::span<const Parameter> Animator::Parameters() const
{
    return controller ? std::span<const Parameter>(controller->parameters) : std::span<const Parameter>();
}

// States

void Animator::Play(HashedName state, float at, int layer)
{
    if (Playback* playback = EnsurePlayback(); playback && playback->HasLayer(layer))
        playback->Play(state, at, layer);
}
StateInfo Animator::Current(int layer) const
{
    const Playback* playback = EnsurePlayback();
    return playback && playback->HasLayer(layer) ? playback->Info(layer) : StateInfo();
}
std::vector<Ref<StateBehaviour>> Animator::AllBehaviours() const
{
    const Playback* playback = EnsurePlayback();
    return playback ? playback->Behaviours() : std::vector<Ref<StateBehaviour>>();
}
}
