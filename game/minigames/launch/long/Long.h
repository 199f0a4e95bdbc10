#pragma once
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/minigames/launch/GolfShootingAI.h"
#include "game/minigames/launch/GolfShootingRules.h"

class LongCameraController;
class LongGameState;
class LongPlayerManager;
class LongServerUI;

// Players compete to fly farthest, along a track with drums, hoops and bananas.
class LongRules : public GolfShootingRules {
public:
    static constexpr const char* LevelName = "Long";
    static Ref<LongRules> Instance() { return RulesOfLevel<LongRules>(); }

    struct LandingVO {
        float NormalizeDistance = 0; // VO is for landings up to this share of the track
        Sounds VO = Sounds::NONE;
        RECORD(NormalizeDistance, VO)
    };

    bool ShootAllPlayersOnSameTime = false;           // false: one after the other
    float LongestAim = 12;                            // seconds to aim at most: a phone left on the table must not hold up others
    std::vector<int32_t> PointsPerPositionInDistance; // the farthest first
    // Minimum seconds from lining up the apes to showing their medals, in earlier rounds and in the last one. Then the apes react one after
    // the other, each for half as long.
    float MedalDuration = .35f, LastMedalDuration = .4f;
    float AllMedalsDuration = .6f;     // seconds to look at all medals
    std::vector<LandingVO> LandingVOs; // nearest first
    bool EnableDistanceText = false;   // shows metres at the players' markers

    // The track
    int32_t PointsPerBanana = 1;
    Vector2 BongoExtraForce{75, 110}; // newton seconds that a drum gives to a slow and to a fast ape
    float BongoDownFactor = .75f;     // share of that force when the drum's skin faces down
    float HoopExtraForce = 50;        // newton seconds

    CLASS(LongRules, GolfShootingRules, ShootAllPlayersOnSameTime, LongestAim, PointsPerPositionInDistance, MedalDuration,
          LastMedalDuration, AllMedalsDuration, LandingVOs, EnableDistanceText, PointsPerBanana, BongoExtraForce, BongoDownFactor,
          HoopExtraForce)
};

class LongServerSceneContext
    : public MinigameSceneContext<LongRules, LongGameState, LongPlayerManager, LongServerUI, LongCameraController> {
    CLASS(LongServerSceneContext, SceneContext)
};
struct ILongSceneContextInjector {
    Ref<LongServerSceneContext> longSceneContext;
};

struct ResetItemsEvent : BRBaseEvent {}; // restores the track for the next round or the next player

// Runs the game. A round ends when the last ape has come to rest and all medals are awarded.
class LongGameState : public InLevel<GameStateBase, ILongSceneContextInjector> {
public:
    float GetDistanceInLevel(Vector3 position) const { return position.x - m_LevelStartPosition->Position().x; } // metres
    float PlaceAt(float distance) const { return m_LevelStartPosition->Position().x + distance; }
    float TrackLength() const { return GetDistanceInLevel(m_LevelEndPosition->Position()); }
    float TrackHeight() const { return m_LevelStartPosition->Position().y; }

protected:
    Routine OnEnterIntroToRoundCR(FSMState* from) override;
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    void OnUpdateGameplayState() override;
    Routine OnEnterResultRoundCR(FSMState* from) override;
    void OnRoundReset() override;

private:
    Ref<Transform> m_LevelStartPosition, m_LevelEndPosition;

    CLASS(LongGameState, GameStateBase, m_LevelStartPosition, m_LevelEndPosition)
};

class LongAI : public InLevel<GolfShootingAI, ILongSceneContextInjector> {
    CLASS(LongAI, GolfShootingAI)
};
