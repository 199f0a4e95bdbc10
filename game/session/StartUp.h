#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// In the very first scene, which is empty: lets one frame be drawn, then enters the splash screen.
class DelayedLoad : public Component {
public:
    void OnFirstFrame() override { StartRoutine(LoadCR()); }

private:
    Routine LoadCR();

    CLASS(DelayedLoad, Component)
};

// Leaves the splash screen for the first scene of the television or of the phone, whichever this program is.
class SplashScreenController : public BRGameObject {
public:
    void OnFirstFrame() override { StartRoutine(LoadCR()); }

private:
    Routine LoadCR();

    Ref<SceneObject> m_PhonesName; // a first sign that the app has started. Only on phones, because the television shows logos next

    CLASS(SplashScreenController, BRGameObject, m_PhonesName)
};

// Creates the objects that live for the whole run, below one root. Skips those that already exist.
class PersistantInstantiator : public Component {
public:
    static constexpr const char* PERSISTANT_TAG = "Persistant";

    void OnCreate() override;

private:
    Ref<SceneObject> FindOrMakeRoot() const;
    void Persist(const Ref<SceneObject>& spawn, Transform& root) const;

    std::vector<Ref<SceneObject>> m_Spawns;

    CLASS(PersistantInstantiator, Component, m_Spawns)
};

// Creates objects that live only as long as their scene.
class GenericInstantiator : public Component {
public:
    void OnCreate() override;

private:
    std::vector<Ref<SceneObject>> m_Spawns;

    CLASS(GenericInstantiator, Component, m_Spawns)
};
