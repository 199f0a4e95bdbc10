#pragma once
#include "SceneContext.h"

// What every minigame has, by its own classes. `game/minigames/README.md` makes one from it.

// On the root of a minigame's scene: hands out its parts. A mechanic whose games share more puts its own context below.
template<class Rules, class State, class Players, class Interface, class Camera, class Base = SceneContext>
class MinigameSceneContext : public Base {
public:
    std::string LevelName() const override { return Rules::LevelName; }
    Ref<Rules> SpecificRules() { return this->GameRules().template As<Rules>(); }
    Ref<State> SpecificGameState() { return this->GameState().template As<State>(); }
    Ref<Players> SpecificPlayerManager() { return this->PlayerManager().template As<Players>(); }
    Ref<Interface> SpecificServerUI() { return this->Cached(m_SpecificServerUI); }
    Ref<Camera> SpecificCameraController() { return this->CameraController().template As<Camera>(); }

private:
    Ref<Interface> m_SpecificServerUI;
};

// A part that knows its game's context from its creation on, as `TugOutScore : InLevel<BRGameObject, ITugOutSceneContextInjector>`. Whoever
// overrides OnCreate calls `InLevel::OnCreate()` first.
template<class Part, class Injector>
class InLevel : public Part, public Injector {
public:
    void OnCreate() override
    {
        Part::OnCreate();
        auto& [context] = static_cast<Injector&>(*this);
        Inject(context, *this->object);
    }
};
