#pragma once
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/hazards/Teleports.h"
#include "game/level/items/PickupObjectBase.h"
#include "RhinoJump.h"

// Barrels, their spawner and launcher, and what is in them.

struct BarrelLaunchedEvent : BRBaseEvent {
    Ref<RhinoBarrel> Barrel; // null: something other than a barrel was launched
};
struct BarrelDestroyedEvent : BRBaseEvent {
    Ref<RhinoBarrel> Barrel;
    bool IsPlayerHit = false, IsDestroyedByPlayer = false;
};
struct OnScoringDisabledEvent : BRBaseEvent {};

// Rolls down a ramp, is launched at the apes, and breaks at the other end or where it comes to rest.
class RhinoBarrel : public InLevel<BRGameObject, IRhinoJumpSceneContextInjector> {
public:
    int MinimumRewardItems = 0, MaximumRewardItems = 0; // bananas in it
    bool CanRewardPlayerHits = false;                   // being hit by it earns points instead of costing them
    Delegate<RhinoBarrel&> OnRollingTriggered;

    bool ContainsRewards() const { return MaximumRewardItems > 0; }
    void Initialize(bool checkFromRight) { m_JumpOverCheckOnRight = checkFromRight; }
    void ToggleRolling(bool on) { m_IsRolling = on; }
    bool IsRolling() const { return m_IsRolling; }
    void ToggleJumpOverDetection(bool on) { m_CheckJumpingOver = on; }
    void Show(const char* trigger) const; // does nothing without an animator

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& other) override;
    void OnContactStart(const Contact& contact) override;

private:
    void OnTriggerEntered(Collider& other, Ref<SceneObject> hitVolume);
    void HitPlayer(RhinoJumpPlayer& player);
    void TurnLid();
    void CheckScoringTrigger();
    void RewardPlayers();
    void Reward(RhinoJumpPlayer& player);
    bool IsItsOwnSide(const SceneObject& thing) const { return (thing.transform().Position().x > 0) == m_JumpOverCheckOnRight; }
    void FinishRun();
    void SelfDestruct(bool isPlayerHit, bool isDestroyedByPlayer);

    std::vector<Ref<CollisionEventSender>> CollisionTriggerDelegateList; // triggers that hit players
    bool CanRewardJumpOver = true;
    bool IsBreakable = true;         // breaks when it hits a player
    Ref<Transform> m_Body, m_Staves; // m_Body: the model, which keeps facing the camera; m_Staves: its part that rolls

    std::set<Ref<RhinoJumpPlayer>> m_PlayersHit, m_PlayersRewarded;
    bool m_IsRolling = false; // down the ramp
    bool m_CheckJumpingOver = false;
    bool m_JumpOverCheckOnRight = false; // players to its right count as having leapt over it
    bool m_IsDestructing = false;
    float m_RestedFor = 0; // seconds

    CLASS(RhinoBarrel, BRGameObject, CollisionTriggerDelegateList, MinimumRewardItems, MaximumRewardItems, CanRewardJumpOver,
          CanRewardPlayerHits, IsBreakable, m_Body, m_Staves)
};

// Launches objects that have m_TriggerTag at the end of a ramp.
class BarrelLauncher : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

private:
    std::string m_TriggerTag;
    Vector3 m_ForceVector{0}; // newtons, applied for one physics step
    bool m_TriggerLaunchEvent = false;

    CLASS(BarrelLauncher, BRGameObject, m_TriggerTag, m_ForceVector, m_TriggerLaunchEvent)
};

// Spawns the barrels.
class RhinoSpawnManager : public InLevel<BRGameObject, IRhinoJumpSceneContextInjector> {
public:
    bool m_UseExtraSpawn = false; // also spawn barrels at m_ExtraSpawnManager's positions

    void Toggle(bool on);
    bool IsBarrelActive() const { return !Barrels().empty(); }

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    std::vector<Ref<RhinoBarrel>> Barrels() const { return object->AllInChildren<RhinoBarrel>(); }
    bool Spawn(SpawnManager& places); // false: no position is free
    Ref<SceneObject> NextBarrel();
    void OnBarrelStartedRolling(RhinoBarrel& barrel);
    void OnBarrelLaunched(const BarrelLaunchedEvent& event);
    void OnBarrelDestroyed(const BarrelDestroyedEvent& event);
    void OnScoringDisabled(const OnScoringDisabledEvent& event);
    void StopRollSoundWhenNoneRolls();

    std::vector<Ref<SceneObject>> RhinosToSpawn;
    Ref<SpawnManager> m_SpawnManager, m_ExtraSpawnManager;
    bool m_RandomizeSpawns = true;                // true: random order, each barrel once before any repeats; false: in list order
    bool m_DisableSpawnerWhileRhinoActive = true; // one barrel at a time
    float InitialSpawnTime = 3;                   // seconds until the first barrel
    RandomSpan SpawnRange{4.5f, 7}, ExtraSpawnRange{4.5f, 7};

    bool m_Toggled = false;
    float m_SpawnCounter = -1, m_ExtraSpawnCounter = -1; // seconds
    std::vector<Ref<SceneObject>> m_NextBarrels;
    AudioClipHandle m_RollingClipHandle;

    CLASS(RhinoSpawnManager, BRGameObject, m_UseExtraSpawn, RhinosToSpawn, m_SpawnManager, m_ExtraSpawnManager, m_RandomizeSpawns,
          m_DisableSpawnerWhileRhinoActive, InitialSpawnTime, SpawnRange, ExtraSpawnRange)
};

// A teleport that switches between exits. While its current exit is null, objects pass through it without being teleported.
class CyclingTeleport : public GenericTeleport {
public:
    void OnFrame() override;

private:
    void SwitchToNextTeleport();

    std::vector<Ref<GenericTeleport>> m_TeleportList;
    bool m_randomizeTeleports = false;
    float m_TeleportCycleDelay = 3; // seconds
    Ref<Transform> m_Whirl;         // shown while the teleport has an exit; may be null

    float m_CycleCounter = 0;
    int m_CurrentTeleportIndex = 0;

    CLASS(CyclingTeleport, GenericTeleport, m_TeleportList, m_randomizeTeleports, m_TeleportCycleDelay, m_Whirl)
};

// A banana out of a barrel.
class RhinoJumpCollectibleItem : public InLevel<PickupObjectBase, IRhinoJumpSceneContextInjector> {
public:
    int ItemId = 0; // its position stays reserved under this number until it is picked up
    Delegate<RhinoJumpCollectibleItem&> OnPickupEvent;

    bool CanPickup(ServerPlayer&) override { return true; }
    void OnPickup(ServerPlayer& player) override;

private:
    RhinoJumpPlayer::EScoreType m_ScoreType = RhinoJumpPlayer::EScoreType::BANANA;

    CLASS(RhinoJumpCollectibleItem, PickupObjectBase, m_ScoreType)
};

// Moves a banana from the barrel to its position. Players cannot pick it up before it arrives.
class RhinoJumpBanana : public BRGameObject {
public:
    void GetInPosition(const ValueCurve& heights, Vector3 to, float seconds);

    void OnCreate() override;

private:
    Routine FlyCR(ValueCurve heights, Vector3 to, float seconds);

    CLASS(RhinoJumpBanana, BRGameObject)
};

// A drum that bounces apes back into the game.
class RhinoJumpBouncingBongo : public InLevel<GlowingBouncingBongo, IRhinoJumpSceneContextInjector> {
protected:
    void OnInit() override;
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return rhinoJumpSceneContext->RhinoJumpRules()->BongoDownFactor; }
    float GetGlowingDuration() const override { return rhinoJumpSceneContext->RhinoJumpRules()->GlowingBasketDuration; }

    CLASS(RhinoJumpBouncingBongo, GlowingBouncingBongo)
};
