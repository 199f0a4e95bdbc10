#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/SceneEffects.h"
#include "game/minigames/jump/WobbleJumpAI.h"
#include "game/minigames/jump/WobbleJumpRules.h"
#include "game/ui/host/UIServerGeneric.h"

class RhinoBarrel;
class RhinoJumpGameState;
class RhinoSpawnManager;
class SpawnManager;
struct BarrelDestroyedEvent;
struct BarrelLaunchedEvent;

// Barrels roll in from both sides. Players score by leaping over them, and score more for each one in a row. Golden barrels burst into
// bananas.
class RhinoJumpRules : public WobbleJumpRules {
public:
    static constexpr const char* LevelName = "RhinoJump";
    static Ref<RhinoJumpRules> Instance() { return RulesOfLevel<RhinoJumpRules>(); }

    // Points
    std::vector<int32_t> ScoreForJumpingOverList{1, 2, 3}; // for the first barrel in a row, the second …; the last value repeats
    int32_t ScorePenaltyForHit = 2;
    int32_t ScoreRewardForHit = 2; // for stomping on a golden barrel, and for being hit by another barrel with CanRewardPlayerHits
    int32_t ScorePerBananaCollect = 2;

    // Barrels
    float BarrelHitForce = 150;                       // newton seconds, on a player who is hit
    float JumpOverHorizontalTriggerDistance = 2.75f;  // metres behind a barrel; players there count as having leapt over it
    Vector3 JumpOverHorizontalTriggerSize{.5f, 7, 1}; // metres, half the size of the box that detects them

    // Bananas out of a barrel
    float BarrelRewardsPositioningDuration = 2.8f; // seconds until the bananas reach their positions
    ValueCurve BarrelSpawnYPath;                   // height over time: 0 is the barrel's height, 1 that of the final position

    // Drums
    RandomSpan BongoExtraForce{75, 110};
    float BongoDownFactor = .75f; // scales the force of drums that hang upside down
    float GlowingBasketDuration = 5;

    Particles RhinoSpawnParticle = Particles::NONE, BarrelDestroyedParticle = Particles::NONE;
    Particles BananaBarrelDestroyedParticle = Particles::NONE; // for barrels broken by a player's stomp
    Sounds BarrelSpawnSfx = Sounds::NONE, BarrelLaunchedAtPlayersSfx = Sounds::NONE, BarrelRollSfx = Sounds::NONE;
    Sounds BarrelHitPlayerSfx = Sounds::NONE; // for barrels that do not break on players
    Sounds BarrelBounceSfx = Sounds::NONE, BarrelBreakSfx = Sounds::NONE;
    Sounds PlayerJumpsSfx = Sounds::NONE, PlayerHitSfx = Sounds::NONE;

    CLASS(RhinoJumpRules, WobbleJumpRules, ScoreForJumpingOverList, ScorePenaltyForHit, ScoreRewardForHit, ScorePerBananaCollect,
          BarrelHitForce, JumpOverHorizontalTriggerDistance, JumpOverHorizontalTriggerSize, BarrelRewardsPositioningDuration,
          BarrelSpawnYPath, BongoExtraForce, BongoDownFactor, GlowingBasketDuration, RhinoSpawnParticle, BarrelDestroyedParticle,
          BananaBarrelDestroyedParticle, BarrelSpawnSfx, BarrelLaunchedAtPlayersSfx, BarrelRollSfx, BarrelHitPlayerSfx, BarrelBounceSfx,
          BarrelBreakSfx, PlayerJumpsSfx, PlayerHitSfx)
};

class RhinoJumpServerSceneContext
    : public MinigameSceneContext<RhinoJumpRules, RhinoJumpGameState, ServerPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::RhinoJumpRules> RhinoJumpRules() { return SpecificRules(); }

    CLASS(RhinoJumpServerSceneContext, SceneContext)
};
struct IRhinoJumpSceneContextInjector {
    Ref<RhinoJumpServerSceneContext> rhinoJumpSceneContext;
};

// When the time is up, no new barrels appear, and the game ends after the last one is gone.
class RhinoJumpGameState : public InLevel<GameStateBase, IRhinoJumpSceneContextInjector> {
public:
    bool ScoringDisabled() const { return m_ScoringDisabled; }

    void OnCreate() override;
    void OnFrame() override;

protected:
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    Routine OnEnterResultGameCR(FSMState* from) override;
    void OnGameTimerFinished() override;
    bool CanFinishTheGame() override;

private:
    void DisableScoring();
    void OnBarrelDestroyed(const BarrelDestroyedEvent& event);
    void SpreadBananas(const RhinoBarrel& barrel);

    Ref<RhinoSpawnManager> m_RhinoSpawnManager;
    Ref<SpawnManager> m_BananaPositionSpawner; // selects the positions of bananas, and reserves each under the banana's ItemId
    Ref<SceneObject> m_BananaPrefab;
    float m_ExtraSpawnerEnableTime = -1; // seconds of play until barrels also come from a second position; −1: never

    bool m_CountdownFinished = false, m_InOvertime = false, m_ScoringDisabled = false;
    float m_GameplayStateCounter = 0; // seconds
    int m_BananaItemCounter = 0;

    CLASS(RhinoJumpGameState, GameStateBase, m_RhinoSpawnManager, m_BananaPositionSpawner, m_BananaPrefab, m_ExtraSpawnerEnableTime)
};

class RhinoJumpPlayer : public InLevel<WobbleJumpPlayer, IRhinoJumpSceneContextInjector> {
public:
    enum class EScoreType { BANANA, MEGABANANA };

    void JumpedOverSuccessfully();
    void GetHitByRhino(const RhinoBarrel& barrel);
    void BreakBananaBarrel() { HandleScoreChange(rhinoJumpSceneContext->RhinoJumpRules()->ScoreRewardForHit); }
    void CollectItem(EScoreType type);

    void OnCreate() override;
    void OnPlayerInitialized() override;
    void OnDestroy() override;
    void ChangeToDefaultState() override;

protected:
    void PrepareForJump() override;

private:
    void HandleScoreChange(int32_t points);
    void OnBarrelLaunched(const BarrelLaunchedEvent& event);

    Ref<BlinkEffect> m_HitFlash; // a paler version of the ape's own fur, so that players still recognise their ape
    int m_SuccessfullJumps = 0;  // in a row

    CLASS(RhinoJumpPlayer, WobbleJumpPlayer)
};

// AI player that leaps only towards a target or to avoid a barrel.
class RhinoJumpAI : public WobbleJumpAI {
protected:
    bool SuperExtraWaitCondition() override { return !Interest() && !m_LastAvoid; }

    CLASS(RhinoJumpAI, WobbleJumpAI)
};
