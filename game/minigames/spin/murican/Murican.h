#pragma once
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/spin/RotateMoveRules.h"
#include "game/ui/host/UIServerGeneric.h"

class MuricanGameState;
class MuricanPlayerManager;

// How the ball gets into the goal. The level's m_PlayerPrefab is somebody who can do that: murican/Carrier, Player, Bat player, Swimmer,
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
    int32_t BallsToSpawn = 1; // at once; when the last of them is in, all come anew
    ParticleList::ParticleSystems BallSpawnParticle = ParticleList::ParticleSystems::NONE;

    // Kicking: metres a second that a ball gets
    float ForceWhenHitTheBall = 0; // away from the player
    Vector3 AdditionalBallHitForce{0};
    float BallSavingForce = 15;              // away from the own goal, for a ball that lies before it …
    float BallSavingPlayerMaxForceSpeed = 0; // … by a player of this speed; faster ones kick harder. 0: by everybody

    // Carrying: who holds on to the ball gets slower
    float SlowDownAfterSeconds = 1, SlowDownDuration = 0; // 0: nobody does
    float SlowDownSpeed = 0;                              // metres a second, in the end
    ValueCurve SlowDownCurve;                             // from 1, full speed, to 0
    float BallHoldSpeedPenaltyRecoveryTime = 0;           // seconds of holding that are forgotten in each second without it

    float MaxDistanceForSnapBack = .2f; // metres: a stick that is farther away comes back into the hand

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
    void OnPlayersCreated() override; // apes' limbs touch nothing: only players, bats and sticks do

private:
    std::vector<Ref<SceneObject>> m_WallsToIgnore; // bats and sticks pass through them, or they would throw their apes off

    CLASS(MuricanPlayerManager, ServerTeamPlayerManager, m_WallsToIgnore)
};
