#pragma once
#include "engine/data/Registry.h"

namespace engine {
class AnimatorController;
class StateBehaviour;

// Identifies a parameter or a state by its name or by the name's hash.
struct HashedName {
    int hash;
    std::string_view text; // empty when only the hash is known

    HashedName(int hash) : hash(hash) {}
    HashedName(std::string_view text);
    HashedName(const std::string& text) : HashedName(std::string_view(text)) {}
    HashedName(const char* text) : HashedName(std::string_view(text)) {}
};

enum class ParameterKind { Trigger, Bool, Integer, Float };
struct Parameter {
    std::string name;
    ParameterKind kind = ParameterKind::Trigger;
    float initial = 0;
};

// What a layer of an animator is playing. The controller owns the texts.
struct StateInfo {
    std::string_view name, tag;
    int hash = 0;   // of the layer's and the state's name, such as "Base Layer.Idle"
    float time = 0; // 0 … 1 of the clip
    std::string_view clip;
    float length = 0; // of the clip, seconds
    bool isBlending = false;

    bool Is(std::string_view state) const { return name == state; }
};

// Animates a character or a widget with clips. Code reports what happens by setting triggers and parameters. The controller decides which
// clip plays then, and which one follows. Unknown names have no effect and are logged once.
class Animator : public Component {
public:
    float speed = 1;
    Clock clock = Clock::Game;

    // Parameters, playing states with their time, and behaviours continue if the new controller has them under the same names.
    void SetController(Ref<AnimatorController> controller);
    Ref<AnimatorController> Controller() const;

    // If several triggers are set, each layer follows the newest one that it knows. All parameters can be set while the object is inactive.
    void SetTrigger(HashedName name);
    void ResetTrigger(HashedName name);
    void SetBool(HashedName name, bool value); // for a trigger: sets or resets it
    void SetInteger(HashedName name, int value);
    void SetFloat(HashedName name, float value);
    bool GetBool(HashedName name) const;
    int GetInteger(HashedName name) const;
    float GetFloat(HashedName name) const;
    std::span<const Parameter> Parameters() const; // in the file's order

    void Play(HashedName state, float at = 0, int layer = 0); // immediately, without a blend; `at`: 0 … 1 of the clip
    void Advance(float seconds);                              // with 0, triggers take effect now instead of in the next frame
    StateInfo Current(int layer = 0) const;

    template<class T>
    std::vector<Ref<T>> Behaviours() const
    {
        std::vector<Ref<T>> found;
        for (const Ref<StateBehaviour>& behaviour : AllBehaviours())
            if (auto wanted = behaviour.template As<T>())
                found.push_back(wanted);
        return found;
    }

    static int Hash(std::string_view text); // never 0 or −1

    static void AdvanceAll(); // called once per frame

    Animator();
    ~Animator() override;
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    class Playback;
    Playback* EnsurePlayback() const; // null without a controller
    std::vector<Ref<StateBehaviour>> AllBehaviours() const;

    Ref<AnimatorController> controller;
    mutable std::unique_ptr<Playback> m_Playback;
    bool m_WasOnlyDisabled = false;

    CLASS(Animator, Component, controller, speed, clock)
};

inline HashedName::HashedName(std::string_view text) : hash(Animator::Hash(text)), text(text) {}
}
