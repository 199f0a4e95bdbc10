#pragma once
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/hazards/Teleports.h"
#include "game/level/items/PickupObjectBase.h"
#include "RhinoJump.h"

// Barrels, where they come from, and what is in them.

struct BarrelLaunchedEvent : BRBaseEvent {
    Ref<RhinoBarrel> Barrel; // none: something else was launched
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
    bool CanRewardPlayerHits = false;                   // it is good to be hit by it
    Delegate<RhinoBarrel&> OnRollingTriggered;

    bool ContainsRewards() const { return MaximumRewardItems > 0; }
    void Initialize(bool checkFromRight) { m_JumpOverCheckOnRight = checkFromRight; }
    void ToggleRolling(bool on) { m_IsRolling = on; }
    bool IsRolling() const { return m_IsRolling; }
    void ToggleJumpOverDetection(bool on) { m_CheckJumpingOver = on; }
    void Show(const char* trigger) const; // if it has an animator

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnTriggerEnter(Collider& other) override;
    void OnContactStart(const Contact& contact) override;

private:
    void OnTriggerEntered(Collider& other, Ref<SceneObject> hitVolume);
    void Meet(RhinoJumpPlayer& player);
    void LookAhead();
    void CheckScoringTrigger();
    void RewardPlayers();
    void Reward(RhinoJumpPlayer& player);
    bool IsItsOwnSide(const SceneObject& thing) const { return (thing.transform().Position().x > 0) == m_JumpOverCheckOnRight; }
    void EndOfTheRoad();
    void SelfDestruct(bool isPlayerHit, bool isDestroyedByPlayer);

    std::vector<Ref<CollisionEventSender>> CollisionTriggerDelegateList; // where players are hit
    bool CanRewardJumpOver = true;
    bool IsBreakable = true;         // on players
    Ref<Transform> m_Body, m_Staves; // what faces the camera, and what of it rolls

    std::set<Ref<RhinoJumpPlayer>> m_PlayersHit, m_PlayersRewarded;
    bool m_IsRolling = false; // down the ramp
    bool m_CheckJumpingOver = false;
    bool m_JumpOverCheckOnRight = false; // who is to the right of it has been passed
    bool m_IsDestructing = false;
    float m_RestedFor = 0; // seconds

    CLASS(RhinoBarrel, BRGameObject, CollisionTriggerDelegateList, MinimumRewardItems, MaximumRewardItems, CanRewardJumpOver,
          CanRewardPlayerHits, IsBreakable, m_Body, m_Staves)
};

// At a ramp's lip: flings what has the tag.
class BarrelLauncher : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

private:
    std::string m_TriggerTag;
    Vector3 m_ForceVector{0}; // newtons, for one step
    bool m_TriggerLaunchEvent = false;

    CLASS(BarrelLauncher, BRGameObject, m_TriggerTag, m_ForceVector, m_TriggerLaunchEvent)
};

// Sends barrel after barrel.
class RhinoSpawnManager : public InLevel<BRGameObject, IRhinoJumpSceneContextInjector> {
public:
    bool m_UseExtraSpawn = false; // from the second place too

    void Toggle(bool on);
    bool IsBarrelActive() const { return !Barrels().empty(); }

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    std::vector<Ref<RhinoBarrel>> Barrels() const { return object->AllInChildren<RhinoBarrel>(); }
    bool Spawn(SpawnManager& places); // false: none of them is free
    Ref<SceneObject> NextBarrel();
    void OnBarrelStartedRolling(RhinoBarrel& barrel);
    void OnBarrelLaunched(const BarrelLaunchedEvent& event);
    void OnBarrelDestroyed(const BarrelDestroyedEvent& event);
    void OnScoringDisabled(const OnScoringDisabledEvent& event);
    void StopRollSoundWhenNoneRolls();

    std::vector<Ref<SceneObject>> RhinosToSpawn;
    Ref<SpawnManager> m_SpawnManager, m_ExtraSpawnManager;
    bool m_RandomizeSpawns = true;                // each kind once before one comes again; else in their order
    bool m_DisableSpawnerWhileRhinoActive = true; // one barrel at a time
    float InitialSpawnTime = 3;                   // seconds to the first one
    RandomSpan SpawnRange{4.5f, 7}, ExtraSpawnRange{4.5f, 7};

    bool m_Toggled = false;
    float m_SpawnCounter = -1, m_ExtraSpawnCounter = -1; // seconds
    std::vector<Ref<SceneObject>> m_NextBarrels;
    AudioClipHandle m_RollingClipHandle;

    CLASS(RhinoSpawnManager, BRGameObject, m_UseExtraSpawn, RhinosToSpawn, m_SpawnManager, m_ExtraSpawnManager, m_RandomizeSpawns,
          m_DisableSpawnerWhileRhinoActive, InitialSpawnTime, SpawnRange, ExtraSpawnRange)
};

// A teleport whose exit changes. With none for a while, it lets everything through.
class CyclingTeleport : public GenericTeleport {
public:
    void OnFrame() override;

private:
    void SwitchToNextTeleport();

    std::vector<Ref<GenericTeleport>> m_TeleportList;
    bool m_randomizeTeleports = false;
    float m_TeleportCycleDelay = 3; // seconds
    Ref<Transform> m_Whirl;         // open while it leads somewhere; may be none

    float m_CycleCounter = 0;
    int m_CurrentTeleportIndex = 0;

    CLASS(CyclingTeleport, GenericTeleport, m_TeleportList, m_randomizeTeleports, m_TeleportCycleDelay, m_Whirl)
};

// A banana out of a barrel.
class RhinoJumpCollectibleItem : public InLevel<PickupObjectBase, IRhinoJumpSceneContextInjector> {
public:
    int ItemId = 0; // holds its place
    Delegate<RhinoJumpCollectibleItem&> OnPickupEvent;

    bool CanPickup(ServerPlayer&) override { return true; }
    void OnPickup(ServerPlayer& player) override;

private:
    RhinoJumpPlayer::EScoreType m_ScoreType = RhinoJumpPlayer::EScoreType::BANANA;

    CLASS(RhinoJumpCollectibleItem, PickupObjectBase, m_ScoreType)
};

// Its flight: nobody can take it before it hangs in its place.
class RhinoJumpBanana : public BRGameObject {
public:
    void GetInPosition(const ValueCurve& heights, Vector3 to, float seconds);

    void OnCreate() override;

private:
    Routine FlyCR(ValueCurve heights, Vector3 to, float seconds);

    CLASS(RhinoJumpBanana, BRGameObject)
};

// A drum that throws apes back into the play.
class RhinoJumpBouncingBongo : public InLevel<GlowingBouncingBongo, IRhinoJumpSceneContextInjector> {
protected:
    void OnInit() override;
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return rhinoJumpSceneContext->RhinoJumpRules()->BongoDownFactor; }
    float GetGlowingDuration() const override { return rhinoJumpSceneContext->RhinoJumpRules()->GlowingBasketDuration; }

    CLASS(RhinoJumpBouncingBongo, GlowingBouncingBongo)
};
