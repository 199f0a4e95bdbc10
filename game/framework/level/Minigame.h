#pragma once
#include "SceneContext.h"

// Templates that give a minigame's code access to its own classes. `game/minigames/README.md` shows how to build a minigame with them.

// Component on the root of a minigame's scene that returns the minigame's parts. If the games of a control mechanic share more parts, they
// pass the mechanic's own context as `Base`.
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

// Base class for components that get their minigame's context when they are created, for example
// `TugOutScore : InLevel<BRGameObject, ITugOutSceneContextInjector>`. Overrides of OnCreate must call `InLevel::OnCreate()` first.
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
