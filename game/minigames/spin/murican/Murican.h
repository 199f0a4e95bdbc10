#pragma once
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/spin/RotateMoveRules.h"
#include "game/ui/host/UIServerGeneric.h"

class MuricanGameState;
class MuricanPlayerManager;

// How the ball gets into the goal. The level's m_PlayerPrefab must match, in this order: murican/Carrier, Player, Bat player, Swimmer,
// Stick player.
enum class eMuricanGameType {
    Football, // carried, and stolen
    Soccer,   // kicked
    Polo,     // hit with a bat
    WaterPolo,
    Hockey // hit with a stick
};

class MuricanRules : public RotateMoveRules {
public:
    static constexpr const char* LevelName = "Murican";
    static Ref<MuricanRules> Instance() { return RulesOfLevel<MuricanRules>(); }

    eMuricanGameType GameType = eMuricanGameType::Football;
    int32_t BallsToSpawn = 1; // balls in play at once; when all have been scored, all respawn
    ParticleList::ParticleSystems BallSpawnParticle = ParticleList::ParticleSystems::NONE;

    // Kicking: speed that a kick adds to the ball, in metres per second
    float ForceWhenHitTheBall = 0; // away from the player
    Vector3 AdditionalBallHitForce{0};
    float BallSavingForce = 15; // for a ball in front of the player's own goal: directed away from that goal
    // Player speed at which a kick has exactly BallSavingForce. Faster players kick harder. 0: speed does not matter.
    float BallSavingPlayerMaxForceSpeed = 0;

    // Carrying: a player who keeps the ball gets slower
    float SlowDownAfterSeconds = 1, SlowDownDuration = 0; // seconds; a duration of 0 turns this off
    float SlowDownSpeed = 0;                              // final speed, in metres per second
    ValueCurve SlowDownCurve;                             // from 1 (full speed) to 0 (SlowDownSpeed)
    float BallHoldSpeedPenaltyRecoveryTime = 0; // seconds of carrying from which a player recovers in each second without the ball

    float MaxDistanceForSnapBack = .2f; // metres; a stick farther away than this returns to the hand

    CLASS(MuricanRules, RotateMoveRules, GameType, BallsToSpawn, BallSpawnParticle, ForceWhenHitTheBall, AdditionalBallHitForce,
          BallSavingForce, BallSavingPlayerMaxForceSpeed, SlowDownAfterSeconds, SlowDownDuration, SlowDownSpeed, SlowDownCurve,
          BallHoldSpeedPenaltyRecoveryTime, MaxDistanceForSnapBack)
};

class MuricanServerSceneContext
    : public MinigameSceneContext<MuricanRules, MuricanGameState, MuricanPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::MuricanRules> MuricanRules() { return SpecificRules(); }

    CLASS(MuricanServerSceneContext, SceneContext)
};
struct IMuricanSceneContextInjector {
    Ref<MuricanServerSceneContext> muricanSceneContext;
};

class MuricanPlayerManager : public InLevel<ServerTeamPlayerManager, IMuricanSceneContextInjector> {
protected:
    void OnPlayersCreated() override; // disables the apes' limb colliders: only players, bats and sticks collide

private:
    std::vector<Ref<SceneObject>> m_WallsToIgnore; // bats and sticks pass through these; otherwise they would push their own players away

    CLASS(MuricanPlayerManager, ServerTeamPlayerManager, m_WallsToIgnore)
};
