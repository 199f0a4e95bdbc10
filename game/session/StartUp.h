#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// In the very first scene: shows a picture before anything else is done.
class DelayedLoad : public Component {
public:
    void OnFirstFrame() override { StartRoutine(LoadCR()); }

private:
    Routine LoadCR();

    CLASS(DelayedLoad, Component)
};

// Goes on to what makes this program a television or a phone.
class SplashScreenController : public BRGameObject {
public:
    void OnFirstFrame() override { StartRoutine(LoadCR()); }

private:
    Routine LoadCR();

    Ref<SceneObject> m_PhonesName; // a phone shows at once that it has begun; the television's logos follow

    CLASS(SplashScreenController, BRGameObject, m_PhonesName)
};

// Makes what lives for the whole run, below one root. What is there already is not made again.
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

// The same for one scene only.
class GenericInstantiator : public Component {
public:
    void OnCreate() override;

private:
    std::vector<Ref<SceneObject>> m_Spawns;

    CLASS(GenericInstantiator, Component, m_Spawns)
};
