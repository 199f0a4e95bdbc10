#pragma once
#include "engine/core/Curves.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/level/SceneContext.h"
#include "game/session/PlayerData.h"

// Shared by all games in which two players pull one object.

class TugNTugCoopObject;

class TugNTugRules : public GameRules {
public:
    enum class ControlScheme { HOLD, TAP };
    enum class GameStyle {
        SideWays,   // moves along a rail, towards the player who pulls
        Wobble,     // rotates around the partner of the player who pulls
        FullControl // like Wobble, and moves along its own -z while both players pull
    };
    // When the object's speed is reset to 0, and when it fades as set by PlayerSpeedDecay
    enum class MovementControl {
        TotalControl,     // reset when the direction changes or the pull ends
        OnlySpeedControl, // never reset, never fades
        OnlyTurnControl,  // reset when a pull changes the direction; always fades
        HalfSlide,        // reset when a pull changes the direction; fades while nobody pulls
        FullSlide         // never reset; always fades
    };

    // Seconds for which an AI player does not pull after its human partner has pulled
    float CannotPressWhenOtherPlayerPressesDelay = .5f;
    float DeltaAlpha = .7f;           // subtracted from an arrow's alpha while its player does not pull
    float PlayerIndicatorYOffset = 0; // metres
    ControlScheme Controls = ControlScheme::HOLD;
    float TapDelay = .12f; // seconds: shortest time between two taps that count

    GameStyle Style = GameStyle::SideWays;
    MovementControl MovementType = MovementControl::TotalControl;
    ValueCurve PlayerSpeedDecay; // share of the speed lost per second, from full speed (0) to standstill (1)
    LayerMask GroundLayer;

    // Movement along the rail, in metres and seconds. Speeds are applied as accelerations, so the body's drag determines
    // how far a burst moves it
    float PlayerButtonDelay = .01f;
    float PlayerAcceleration = 90, PlayerSpeed = 3, PlayerBurstSpeed = 45, PlayerBurstTime = .5f;
    bool PlayerKeepBurstSpeed = false;

    // Rotation around a partner, in radians and seconds
    float PlayerRotationButtonDelay = .01f;
    float PlayerRotationAccel = 5, PlayerRotationSpeed = 20, PlayerRotationBurstSpeed = 45, PlayerRotationBurstTime = .5f;
    bool PlayerKeepBurstRotationSpeed = false;

    float BallMinSpeed = 4;     // metres per second: at launch, and the minimum in flight
    float BallForceDelay = .8f; // seconds between a ball's spawn and its launch
    // A ball from the middle is launched in a random direction between these, with random signs
    Vector3 ForceDirectionMin{.5f, 0, 1}, ForceDirectionMax{1, 0, 1};
    float ShieldPowerTime = .5f;     // seconds for which a shield is strong after both tap; Vase Attack's shields have their own
    float PowerUpTime = 2;           // seconds for which a ball stays powered up
    float PowerUpAfterHitTime = .5f; // seconds after a hit in which both players can still power up the ball by pulling
    float BallShieldNormal = 1;      // metres per second that a hit adds to a ball's speed
    float BallShieldDisputed = 2;    // metres per second that a hit adds while both players pull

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

// What the two players of a shared object do. Each change raises the Start event of the new state and the End events of the three others.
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
