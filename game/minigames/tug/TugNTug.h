#pragma once
#include "engine/core/Curves.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/level/SceneContext.h"
#include "game/session/PlayerData.h"

// What all games have in common in which two players pull at one thing.

class TugNTugCoopObject;

class TugNTugRules : public GameRules {
public:
    enum class ControlScheme { HOLD, TAP };
    enum class GameStyle {
        SideWays,   // along a rail, to the side of whoever pulls
        Wobble,     // round the partner of whoever pulls
        FullControl // the same, and both together pull it backwards
    };
    enum class MovementControl { // speed …
        TotalControl,            // ends with each press
        OnlySpeedControl,        // stays
        OnlyTurnControl,         // ends when the direction changes, and fades all the time
        HalfSlide,               // … and fades when nobody pulls
        FullSlide                // stays, and fades all the time
    };

    // Its partner has a phone: seconds for which a computer player lets it do
    float CannotPressWhenOtherPlayerPressesDelay = .5f;
    float DeltaAlpha = .7f;           // how much paler an arrow is while nobody pulls there
    float PlayerIndicatorYOffset = 0; // metres
    ControlScheme Controls = ControlScheme::HOLD;
    float TapDelay = .12f; // seconds between two taps that count

    GameStyle Style = GameStyle::SideWays;
    MovementControl MovementType = MovementControl::TotalControl;
    ValueCurve PlayerSpeedDecay; // the share of speed lost in a second, by how far it is below the most
    LayerMask GroundLayer;

    // Metres a second along the rail. A burst is what pushes, so drag decides how far it goes.
    float PlayerButtonDelay = .01f;
    float PlayerAcceleration = 90, PlayerSpeed = 3, PlayerBurstSpeed = 45, PlayerBurstTime = .5f;
    bool PlayerKeepBurstSpeed = false;

    // Radians a second round a partner
    float PlayerRotationButtonDelay = .01f;
    float PlayerRotationAccel = 5, PlayerRotationSpeed = 20, PlayerRotationBurstSpeed = 45, PlayerRotationBurstTime = .5f;
    bool PlayerKeepBurstRotationSpeed = false;

    float BallMinSpeed = 4;                                           // metres a second: its launch, and the least that it keeps
    float BallForceDelay = .8f;                                       // seconds that it waits before
    Vector3 ForceDirectionMin{.5f, 0, 1}, ForceDirectionMax{1, 0, 1}; // of a ball from the middle, to any side
    float ShieldPowerTime = .5f;                                      // seconds a shield is strong after both pull; Vase Attack's say it
    float PowerUpTime = 2;                                            // … and a ball
    float PowerUpAfterHitTime = .5f;                                  // seconds after a hit in which both can still make the ball strong
    float BallShieldNormal = 1;                                       // metres a second that a hit adds
    float BallShieldDisputed = 2;                                     // … while both pull

    CLASS(TugNTugRules, GameRules, CannotPressWhenOtherPlayerPressesDelay, DeltaAlpha, PlayerIndicatorYOffset, Controls, TapDelay, Style,
          MovementType, PlayerSpeedDecay, GroundLayer, PlayerButtonDelay, PlayerAcceleration, PlayerSpeed, PlayerBurstSpeed,
          PlayerBurstTime, PlayerKeepBurstSpeed, PlayerRotationButtonDelay, PlayerRotationAccel, PlayerRotationSpeed,
          PlayerRotationBurstSpeed, PlayerRotationBurstTime, PlayerKeepBurstRotationSpeed, BallMinSpeed, BallForceDelay, ForceDirectionMin,
          ForceDirectionMax, ShieldPowerTime, PowerUpTime, PowerUpAfterHitTime, BallShieldNormal, BallShieldDisputed)
};

class TugNTugServerSceneContext : public SceneContext {
public:
    Ref<::TugNTugRules> TugNTugRules() { return GameRules().As<::TugNTugRules>(); }
    const std::vector<Ref<TugNTugCoopObject>>& TugNTugCoopObjects(); // in the order of creation
    void AddCoopObject(Ref<TugNTugCoopObject> coopObject);

private:
    std::vector<Ref<TugNTugCoopObject>> m_CoopObjects;

    CLASS(TugNTugServerSceneContext, SceneContext)
};
struct ITugNTugSceneContextInjector {
    Ref<TugNTugServerSceneContext> tugNTugSceneContext;
};

// What the two players of a shared object do. Each change says what begins, and that the three others are over.
struct TugNTugCoopEvent : BRBaseEvent {
    EPlayerTeam Team = EPlayerTeam::None;
};
struct TugNTugCoopBothPlayersInitialized : TugNTugCoopEvent {};
struct TugNTugCoopStillStart : TugNTugCoopEvent {};
struct TugNTugCoopStillEnd : TugNTugCoopEvent {};
struct TugNTugCoopLeftStart : TugNTugCoopEvent {};
struct TugNTugCoopLeftEnd : TugNTugCoopEvent {};
struct TugNTugCoopRightStart : TugNTugCoopEvent {};
struct TugNTugCoopRightEnd : TugNTugCoopEvent {};
struct TugNTugCoopDisputedStart : TugNTugCoopEvent {};
struct TugNTugCoopDisputedEnd : TugNTugCoopEvent {};
