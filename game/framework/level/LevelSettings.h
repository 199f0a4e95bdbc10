#pragma once
#include "engine/physics/Colliders.h"
#include "game/foundation/FieldOverrider.h"
#include "game/session/SceneLoader.h"
#include "SceneContext.h"

class BaseCameraModule;
class ServerPlayer;

// Makes one level another world: its gravity, how slippery the apes are, and other values in its rules. All of it ends with the level.
class LevelSettings : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnPlayerAdded(Ref<ServerPlayer> player);

    Vector3 Gravity{0, -9.81f, 0};
    Ref<::PhysicsMaterial> PhysicsMaterial;
    Ref<FieldOverrider> RulesOverrider;

    std::optional<Vector3> m_originalGravity; // none: it has not changed it

    CLASS(LevelSettings, BRGameObject, Gravity, PhysicsMaterial, RulesOverrider)
};

struct LevelSpecificSetting {
    Ref<SceneObject> Level; // the layout that it is for
    float Gravity = -9.81f; // along y
    Ref<::PhysicsMaterial> PhysicsMaterial;
    Ref<FieldOverrider> RulesOverrider;
    Ref<BaseCameraModule> Camera; // the level begins with this view
    RECORD(Level, Gravity, PhysicsMaterial, RulesOverrider, Camera)
};

// Above the layouts of an arena: lets one of them live, another one each time that the level is played.
class LevelSelector : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Ref<SceneObject> ChooseLayout(const std::vector<Ref<Transform>>& layouts) const;
    void Apply(const LevelSpecificSetting& settings);
    void OnStartGame(const SceneLoader::StartGameEvent&) { StartRoutine(ShowOwnViewCR()); }
    Routine ShowOwnViewCR();

    static inline std::map<std::string, int> LastLevelIndexByScene; // by level and theme, for the whole run

    bool m_RandomSelection = false; // never the same twice in a row; else one after the other
    Ref<SceneObject> m_staticLevel; // always this one
    std::vector<LevelSpecificSetting> m_LevelSpecificSettings;

    std::optional<Vector3> m_originalGravity;
    Ref<FieldOverrider> m_ActiveOverrider; // of the chosen layout
    Ref<BaseCameraModule> m_Camera;

    CLASS(LevelSelector, BRGameObject, m_RandomSelection, m_staticLevel, m_LevelSpecificSettings)
};
