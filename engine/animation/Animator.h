#pragma once
#include "engine/data/Registry.h"

namespace engine {
class AnimatorController;
class StateBehaviour;

// A parameter or state, by its name or the hash of it.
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

// Where a layer of an animator stands. The texts belong to its controller.
struct StateInfo {
    std::string_view name, tag;
    int hash = 0;   // of "Base Layer." and the name
    float time = 0; // 0 … 1 of the clip
    std::string_view clip;
    float length = 0; // of the clip, seconds
    bool isBlending = false;

    bool Is(std::string_view state) const { return name == state; }
};

// Moves a character or a widget by clips. Code says what happens by setting triggers and parameters; the controller says which clip
// answers, and what follows. Unknown names do nothing, with one line in the log.
class Animator : public Component {
public:
    float speed = 1;
    Clock clock = Clock::Game;

    // With another controller, whatever has the same name goes on: parameters, states and their time, behaviours.
    void SetController(Ref<AnimatorController> controller);
    Ref<AnimatorController> Controller() const;

    // The newest trigger wins on every layer that knows it. All may be set while the object is inactive.
    void SetTrigger(HashedName name);
    void ResetTrigger(HashedName name);
    void SetBool(HashedName name, bool value); // of a trigger: sets or resets it
    void SetInteger(HashedName name, int value);
    void SetFloat(HashedName name, float value);
    bool GetBool(HashedName name) const;
    int GetInteger(HashedName name) const;
    float GetFloat(HashedName name) const;
    std::span<const Parameter> Parameters() const; // in the file's order

    void Play(HashedName state, float at = 0, int layer = 0); // at once, without a blend
    void Advance(float seconds);                              // 0 takes up the triggers now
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

    static void AdvanceAll(); // the frame's

    Animator();
    ~Animator() override;
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    class Playback;
    Playback* Ready() const; // none without a controller
    std::vector<Ref<StateBehaviour>> AllBehaviours() const;

    Ref<AnimatorController> controller;
    mutable std::unique_ptr<Playback> m_Playback;
    bool m_WasOnlyDisabled = false;

    CLASS(Animator, Component, controller, speed, clock)
};

inline HashedName::HashedName(std::string_view text) : hash(Animator::Hash(text)), text(text) {}
}
