#pragma once
#include "game/foundation/CustomEases.h"
#include "game/framework/computer/PersonalityNPC.h"
#include "game/session/ScoringManager.h"
#include "IntroShots.h"

// How a level is won, how fast it runs and what its points are worth. Each minigame adds its own tuning values. All levels of a minigame
// share the asset, so a level that overrides values must restore them when it ends.
class GameRules : public ReactiveScriptableObject {
public:
    struct WinningCondition {
        EGameMode GameMode = EGameMode::NONE; // NONE: for all modes without a condition of their own
        bool FixedRoundsCount = true;         // false: the game also ends when a player reaches PointsToWin
        int32_t RoundCount = 0;
        int32_t PointsToWin = 0;
        bool StartGameTimerManually = false; // true: only the minigame resumes the paused timer, not a new round
        bool SkipIntroInFirstRound = false;  // true: the television does not introduce round 1
        int32_t TimeLimitForGame = 0;        // seconds; 0: the first condition's limit, if any. Takes precedence over TimeLimitForRound
        int32_t TimeLimitForRound = 0;
        bool PostTimerEnabled = false;  // true: overtime follows when the time is up
        float PostTimerTimeScale = .4f; // speed of the overtime; 1: no slow motion
        float PostTimerMaxDuration = 5; // seconds; −1: until the last ball is decided, up to a fixed limit
        std::string CustomPostTimeText; // text key of the overtime message; empty: the default message

        bool IsTimeLimitGame() const { return TimeLimitForGame > 0; }
        bool IsTimeLimitRounds() const { return TimeLimitForRound > 0 && !IsTimeLimitGame(); }
        bool IsLastBall() const { return PostTimerEnabled && PostTimerMaxDuration < 0; }
        std::string ToString() const;

        RECORD(GameMode, FixedRoundsCount, RoundCount, PointsToWin, StartGameTimerManually, SkipIntroInFirstRound, TimeLimitForGame,
               TimeLimitForRound, PostTimerEnabled, PostTimerTimeScale, PostTimerMaxDuration, CustomPostTimeText)
    };

    std::vector<WinningCondition> WinningConditions; // one for each mode
    float GameTimeScale = 1;                         // Time::scale during play
    PointsPerStars PointsPerStarsClass;
    RandomSpan GenericBongoExtraForce{75, 110}; // for drums without an m_ExtraForceSpan of their own
    float GenericBongoDownFactor = .75f;
    float GenericGlowingBongoDuration = 5;           // seconds; also the length of a player's bonus time
    float AvatarWidgetFinishScoreChangeDuration = 2; // seconds after the last new point until the total is updated
    int32_t IntroAnimationsCount = 6;                // number of animations that are dealt to the players
    EIntroType GameIntroType = EIntroType::None;
    float FreezeDisableDuration = 1; // seconds until a frozen player thaws
    AudioList::Sounds PlayerFrozenSfx = AudioList::Sounds::GEN_FROZEN;
    Ref<SceneObject> FrozenPlayerObject;  // the frost on a frozen player
    PersonalityNPC NPCDefaultPersonality; // of the minigame's AI players

    WinningCondition GetWinningCondition(EGameMode gameMode) const;
    bool IsLastRound(EGameMode gameMode, int round, float timeLeft) const;
    int GetStarForPoints(int points) const;
    float GetPercentage(int points) const; // filled part of the star gauge, 0 to 1; each star takes up an equal share

    void OnLoad() override
    {
        PointsPerStarsClass.Init();
        ReactiveScriptableObject::OnLoad();
    }

    CLASS(GameRules, ReactiveScriptableObject, WinningConditions, GameTimeScale, PointsPerStarsClass, GenericBongoExtraForce,
          GenericBongoDownFactor, GenericGlowingBongoDuration, AvatarWidgetFinishScoreChangeDuration, IntroAnimationsCount, GameIntroType,
          FreezeDisableDuration, PlayerFrozenSfx, FrozenPlayerObject, NPCDefaultPersonality)
};

// Returns the minigame's own rules from the catalogue: `static Ref<PongRules> Instance() { return RulesOfLevel<PongRules>(); }`. Throws if
// the catalogue has no rules of this class for the minigame.
template<class Rules>
Ref<Rules> RulesOfLevel()
{
    static Ref<Rules> rules;
    if (!rules)
        rules = EnabledGames::Instance()->GetMinigame(Rules::LevelName).gameRules.template As<Rules>();
    if (!rules)
        throw Error(
            Format("there are no {0} for this level: create them in settings/Rules/{1}", Class::Of<Rules>().name, Rules::LevelName));
    return rules;
}
