#pragma once
#include "engine/physics/Colliders.h"
#include "game/foundation/FieldOverrider.h"
#include "game/session/SceneLoader.h"
#include "SceneContext.h"

class BaseCameraModule;
class ServerPlayer;

// Gives one level its own gravity, its own physics material for the apes (how slippery they are) and its own rule values. All of this ends
// with the level.
class LevelSettings : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnPlayerAdded(Ref<ServerPlayer> player);

    Vector3 Gravity{0, -9.81f, 0};
    Ref<::PhysicsMaterial> PhysicsMaterial;
    Ref<FieldOverrider> RulesOverrider;

    std::optional<Vector3> m_originalGravity; // empty: gravity is unchanged

    CLASS(LevelSettings, BRGameObject, Gravity, PhysicsMaterial, RulesOverrider)
};

struct LevelSpecificSetting {
    Ref<SceneObject> Level; // the layout that has these settings
    float Gravity = -9.81f; // along y
    Ref<::PhysicsMaterial> PhysicsMaterial;
    Ref<FieldOverrider> RulesOverrider;
    Ref<BaseCameraModule> Camera; // the level begins with this view
    RECORD(Level, Gravity, PhysicsMaterial, RulesOverrider, Camera)
};

// Parent of an arena's alternative layouts: activates one of them, a different one each time the level is played.
class LevelSelector : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Ref<SceneObject> ChooseLayout(const std::vector<Ref<Transform>>& layouts) const;
    void Apply(const LevelSpecificSetting& settings);
    void OnStartGame(const SceneLoader::StartGameEvent&) { StartRoutine(ShowOwnViewCR()); }
    Routine ShowOwnViewCR();

    static inline std::map<std::string, int> LastLevelIndexByScene; // by level and theme; kept until the program ends

    bool m_RandomSelection = false; // true: random, but never the same twice in a row; false: in order
    Ref<SceneObject> m_staticLevel; // if set, always this layout
    std::vector<LevelSpecificSetting> m_LevelSpecificSettings;

    std::optional<Vector3> m_originalGravity;
    Ref<FieldOverrider> m_ActiveOverrider; // of the chosen layout
    Ref<BaseCameraModule> m_Camera;

    CLASS(LevelSelector, BRGameObject, m_RandomSelection, m_staticLevel, m_LevelSpecificSettings)
};
