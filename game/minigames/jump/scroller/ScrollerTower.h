#pragma once
#include "game/audio/AudioHelper.h"
#include "game/level/hazards/Bouncers.h"
#include "Scroller.h"

// Builds the tower while players climb it: a start module, main modules in random order, and a final module when little time is left or the
// tower is high enough.
class ScrollerModuleSpawner : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void SpawnModule(Ref<SceneObject> module);
    void SpawnNewModules(float height); // adds one module if the tower is lower than `height` metres
    void SpawnFinalModule();
    void ClearOldModules();
    bool IsTimeForFinal() const;

    Ref<SceneObject> m_StartModulePrefab;
    std::vector<Ref<SceneObject>> m_MainModulePrefabs, m_FinalModulePrefab; // of m_FinalModulePrefab, one is chosen at random

    float m_NextSpawnPosY = 0;
    int m_TotalAmountModules = 0;
    bool m_FinalModuleSpawned = false;
    std::vector<Ref<SceneObject>> m_MainModules;     // not used yet; each is used once before any repeats
    std::vector<Ref<SceneObject>> m_ModuleInstances; // the lowest first

    CLASS(ScrollerModuleSpawner, BRGameObject, m_StartModulePrefab, m_MainModulePrefabs, m_FinalModulePrefab)
};

// The scenery behind the tower. It rises almost as fast as the view, because the sky would soon be empty otherwise.
class ScrollerBackdrop : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnAfterFrame() override;

    CLASS(ScrollerBackdrop, BRGameObject)
};

// Hides objects until the view has risen to them, then lets them pop up, so that none of them is behind the scores. Also hides objects that
// the flood has reached, because only their tops would still be visible.
class ScrollerRevealer : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void Add(Ref<SceneObject> thing);

    void OnCreate() override;
    void OnFrame() override;

private:
    std::vector<Ref<SceneObject>> m_Objects; // not shown yet
    std::vector<Ref<SceneObject>> m_Shown;
    float m_Above = 1.1f;      // metres above an object, times its scale, that must be in view before it appears
    Vector3 m_StartScale{.1f}; // share of their size at which they start to grow

    CLASS(ScrollerRevealer, BRGameObject, m_Objects, m_Above, m_StartScale)
};

// Shows a message to all players when it appears.
class ScrollerMessage : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnFirstFrame() override;

private:
    std::string m_Text; // localisation key
    Color m_Color{1, .8f, .24f};

    CLASS(ScrollerMessage, BRGameObject, m_Text, m_Color)
};

// Creates an object of one kind, from this world's template, at each of its spawn points.
class ScrollerInstantiateGameObjects : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    void ConfigureGhost(SceneObject& ghost) const;
    void SetUpTeleportDoors() const;

    EInstGameObject m_Item = EInstGameObject::BANANA;
    bool m_SpawnToChildren = true, m_SpawnUnderRoot = false;
    std::vector<Ref<SceneObject>> m_SpawnPoints; // if m_SpawnToChildren is set, the children of this object are added

    std::vector<Ref<SceneObject>> m_InstantiatedObjects;

    CLASS(ScrollerInstantiateGameObjects, BRGameObject, m_Item, m_SpawnToChildren, m_SpawnUnderRoot, m_SpawnPoints)
};

// A platform that breaks when a runner lands on it. Despite its name, it stuns nobody.
class ScrollerStunningPlatform : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

    CLASS(ScrollerStunningPlatform, BRGameObject)
};

// Switches between several objects, and shakes before each change.
class ScrollerShiftingItem : public BRGameObject {
public:
    void OnCreate() override;
    void OnFirstFrame() override;
    void OnPhysicsStep() override;

private:
    void Show(size_t item);
    void ChangeItem();

    std::vector<Ref<SceneObject>> m_ItemsPrefab; // their parts with the tag "Objective" shake; without such a part, nothing ever changes
    float m_PlatformSize = 1;    // metres: width of objects with the tag "OneWayPlatform", whose right end is at this object's position
    float m_DurationPerItem = 2; // seconds
    std::vector<float> m_DurationPerDifferentItem; // seconds for each object, if they differ

    struct Item {
        Ref<SceneObject> object;
        Ref<Transform> shakes; // null: it changes without a warning
        Vector3 place{0};      // rest position of `shakes`, in local space
        bool isShelf = false;  // shelves rattle while they shake
    };
    std::vector<Item> m_Items;
    size_t m_ActiveItem = 0;
    float m_TimeLeft = 0;
    AudioClipHandle m_RattleSound;

    CLASS(ScrollerShiftingItem, BRGameObject, m_ItemsPrefab, m_PlatformSize, m_DurationPerItem, m_DurationPerDifferentItem)
};

// A drum in the tower: it throws climbers upwards. The throw counts as their second jump, and their bananas count double for a while.
class RunJumpBongoExtraForce : public InLevel<GlowingBouncingBongo, IScrollerSceneContextInjector> {
public:
    float GetGlowingDuration() const override { return 0; }

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return .75f; }

    CLASS(RunJumpBongoExtraForce, GlowingBouncingBongo)
};
