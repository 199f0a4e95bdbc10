#pragma once
#include "game/foundation/CustomEases.h"
#include "game/framework/computer/PersonalityNPC.h"
#include "game/session/ScoringManager.h"
#include "IntroShots.h"

// How a level is won, how fast it runs and what its points are worth. Each minigame adds its own tuning values. The asset is shared: levels
// override it while they last.
class GameRules : public ReactiveScriptableObject {
public:
    struct WinningCondition {
        EGameMode GameMode = EGameMode::NONE; // NONE: of all that have none of their own
        bool FixedRoundsCount = true;         // exactly so many rounds; else until somebody has enough points
        int32_t RoundCount = 0;
        int32_t PointsToWin = 0;
        bool StartGameTimerManually = false; // the minigame lets the clock run, not the start of a round
        bool SkipIntroInFirstRound = false;  // on the television
        int32_t TimeLimitForGame = 0;        // seconds; 0: none. Of two limits this one counts
        int32_t TimeLimitForRound = 0;
        bool PostTimerEnabled = false;  // overtime follows
        float PostTimerTimeScale = .4f; // … in slow motion; 1: as usual
        float PostTimerMaxDuration = 5; // seconds; −1: until the minigame says that the last ball is decided, but not for ever
        std::string CustomPostTimeText; // text key; empty: as usual

        bool IsTimeLimitGame() const { return TimeLimitForGame > 0; }
        bool IsTimeLimitRounds() const { return TimeLimitForRound > 0 && !IsTimeLimitGame(); }
        bool IsLastBall() const { return PostTimerEnabled && PostTimerMaxDuration < 0; }
        std::string ToString() const;

        RECORD(GameMode, FixedRoundsCount, RoundCount, PointsToWin, StartGameTimerManually, SkipIntroInFirstRound, TimeLimitForGame,
               TimeLimitForRound, PostTimerEnabled, PostTimerTimeScale, PostTimerMaxDuration, CustomPostTimeText)
    };

    std::vector<WinningCondition> WinningConditions; // one for each mode
    float GameTimeScale = 1;                         // of play
    PointsPerStars PointsPerStarsClass;
    RandomSpan GenericBongoExtraForce{75, 110}; // of drums without a span of their own
    float GenericBongoDownFactor = .75f;
    float GenericGlowingBongoDuration = 5;           // seconds; a player's bonus time lasts as long
    float AvatarWidgetFinishScoreChangeDuration = 2; // seconds without a new point until the television counts
    int32_t IntroAnimationsCount = 6;                // that are dealt to the players
    EIntroType GameIntroType = EIntroType::None;
    float FreezeDisableDuration = 1; // seconds that a frozen player stays so
    AudioList::Sounds PlayerFrozenSfx = AudioList::Sounds::GEN_FROZEN;
    Ref<SceneObject> FrozenPlayerObject;  // the frost on it
    PersonalityNPC NPCDefaultPersonality; // of its computer players

    WinningCondition GetWinningCondition(EGameMode gameMode) const;
    bool IsLastRound(EGameMode gameMode, int round, float timeLeft) const;
    int GetStarForPoints(int points) const;
    float GetPercentage(int points) const; // of the star gauge, in which every star has an equal share

    void OnLoad() override
    {
        PointsPerStarsClass.Init();
        ReactiveScriptableObject::OnLoad();
    }

    CLASS(GameRules, ReactiveScriptableObject, WinningConditions, GameTimeScale, PointsPerStarsClass, GenericBongoExtraForce,
          GenericBongoDownFactor, GenericGlowingBongoDuration, AvatarWidgetFinishScoreChangeDuration, IntroAnimationsCount, GameIntroType,
          FreezeDisableDuration, PlayerFrozenSfx, FrozenPlayerObject, NPCDefaultPersonality)
};

// A minigame's own rules, as the catalogue names them: `static Ref<PongRules> Instance() { return RulesOfLevel<PongRules>(); }`. They throw
// when the catalogue has others there.
template<class Rules>
Ref<Rules> RulesOfLevel()
{
    static Ref<Rules> rules;
    if (!rules)
        rules = EnabledGames::Instance()->GetMinigame(Rules::LevelName).gameRules.template As<Rules>();
    if (!rules)
        throw Error("The catalogue has no " + std::string(Class::Of<Rules>().name) + " for " + std::string(Rules::LevelName));
    return rules;
}
