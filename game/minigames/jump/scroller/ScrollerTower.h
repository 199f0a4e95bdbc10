#pragma once
#include "game/audio/AudioHelper.h"
#include "game/level/hazards/Bouncers.h"
#include "Scroller.h"

// Builds the tower while it is climbed: a start, parts in any order, and a finish when there is little time left.
class ScrollerModuleSpawner : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void SpawnModule(Ref<SceneObject> module);
    void SpawnNewModules(float height); // one, if the tower is lower than that
    void SpawnFinalModule();
    void ClearOldModules();
    bool IsTimeForFinal() const;

    Ref<SceneObject> m_StartModulePrefab;
    std::vector<Ref<SceneObject>> m_MainModulePrefabs, m_FinalModulePrefab; // one of those

    float m_NextSpawnPosY = 0;
    int m_TotalAmountModules = 0;
    bool m_FinalModuleSpawned = false;
    std::vector<Ref<SceneObject>> m_MainModules;     // still to come: all come once before any comes again
    std::vector<Ref<SceneObject>> m_ModuleInstances; // the lowest first

    CLASS(ScrollerModuleSpawner, BRGameObject, m_StartModulePrefab, m_MainModulePrefabs, m_FinalModulePrefab)
};

// What lies behind the tower: it rises with the view, only a little slower, or the sky would soon be empty.
class ScrollerBackdrop : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnAfterFrame() override;

    CLASS(ScrollerBackdrop, BRGameObject)
};

// Hides things until the picture has risen to them, then they pop up: nothing is behind the scores. Those that the flood has reached are
// away: only their tops would lie on it.
class ScrollerLateThings : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void Add(Ref<SceneObject> thing);

    void OnCreate() override;
    void OnFrame() override;

private:
    std::vector<Ref<SceneObject>> m_Things; // still to come
    std::vector<Ref<SceneObject>> m_Shown;
    float m_Above = 1.1f; // metres above their places, times their size: up to there the picture has to reach
    Vector3 m_First{.1f}; // of their size: so they begin to grow

    CLASS(ScrollerLateThings, BRGameObject, m_Things, m_Above, m_First)
};

// Tells everybody something when it appears.
class ScrollerCall : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnFirstFrame() override;

private:
    std::string m_Text; // a key
    Color m_Color{1, .8f, .24f};

    CLASS(ScrollerCall, BRGameObject, m_Text, m_Color)
};

// Puts things of one kind, as this world has them, on all places below it.
class ScrollerInstantiateGameObjects : public InLevel<BRGameObject, IScrollerSceneContextInjector> {
public:
    void OnCreate() override;
    void OnFrame() override;

private:
    void ConfigureGhost(SceneObject& ghost) const;
    void SetUpTeleportDoors() const;

    EInstGameObject m_Item = EInstGameObject::BANANA;
    bool m_SpawnToChildren = true, m_SpawnUnderRoot = false;
    std::vector<Ref<SceneObject>> m_SpawnPoints; // and its children, unless they are no places

    std::vector<Ref<SceneObject>> m_InstantiatedObjects;

    CLASS(ScrollerInstantiateGameObjects, BRGameObject, m_Item, m_SpawnToChildren, m_SpawnUnderRoot, m_SpawnPoints)
};

// Gives way under whoever lands on it.
class ScrollerStunningPlatform : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

    CLASS(ScrollerStunningPlatform, BRGameObject)
};

// Is one thing after the other, and shakes before it changes.
class ScrollerShiftingItem : public BRGameObject {
public:
    void OnCreate() override;
    void OnFirstFrame() override;
    void OnPhysicsStep() override;

private:
    void Show(size_t item);
    void ChangeItem();

    std::vector<Ref<SceneObject>> m_ItemsPrefab;   // what shakes has the tag "Objective"; without any it stays the first one
    float m_PlatformSize = 1;                      // width of those with the tag "OneWayPlatform", which end at its place
    float m_DurationPerItem = 2;                   // seconds
    std::vector<float> m_DurationPerDifferentItem; // … of each, if they differ

    struct Item {
        Ref<SceneObject> object;
        Ref<Transform> shakes; // none: it changes without a warning
        Vector3 place{0};      // where that rests
        bool isShelf = false;  // which rattles
    };
    std::vector<Item> m_Items;
    size_t m_ActiveItem = 0;
    float m_TimeLeft = 0;
    AudioClipHandle m_RattleSound;

    CLASS(ScrollerShiftingItem, BRGameObject, m_ItemsPrefab, m_PlatformSize, m_DurationPerItem, m_DurationPerDifferentItem)
};

// A drum that throws climbers on, with a second jump that is already used, and makes their bananas count twice for a while.
class RunJumpBongoExtraForce : public InLevel<GlowingBouncingBongo, IScrollerSceneContextInjector> {
public:
    float GetGlowingDuration() const override { return 0; }

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return .75f; }

    CLASS(RunJumpBongoExtraForce, GlowingBouncingBongo)
};
