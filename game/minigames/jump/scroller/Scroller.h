#pragma once
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/jump/HoldJumpRules.h"
#include "game/ui/host/UIServerGeneric.h"

class ScrollerCameraController;
class ScrollerDangerManager;
class ScrollerGameState;

// A tower that grows while four apes climb it, bananas on the way, and a flood that follows them.
class ScrollerRules : public HoldJumpRules {
public:
    static constexpr const char* LevelName = "Scroller";
    static Ref<ScrollerRules> Instance() { return RulesOfLevel<ScrollerRules>(); }

    // The view
    float LeaderLerpRate = .7f;        // the share of its weight that a new leader gets in a second
    float LeaderChangeTreshold = 1;    // metres above the leader: then somebody else leads
    float NonLeaderPlayerWeight = .1f; // of all others in the picture

    // The tower
    float ModuleHeight = 12;          // metres
    float CameraOffset = 12;          // metres above the picture's middle: up to there it stands
    float DestroyModuleOffsetY = 120; // metres below its top: what is deeper is taken away
    int32_t SecondsLeftForFinal = 15; // then its next part is the last one

    // Points, and who is caught
    int32_t MegaBananaPoints = 5;
    bool LosePointOnDead = false;
    float RespawnDuration = 1.2f; // seconds until they are back
    Effect RespawningParticles = Effect::NONE, MouthBubblesPFX = Effect::PRT_OMNI_SINGLE_BUBBLESTREAM;
    Sound RespawnVO = Sound::SCROLLER_HYPE_BOB_BATHTIME, RespawnSFX = Sound::SCROLLER_BUBBLES;

    CLASS(ScrollerRules, HoldJumpRules, LeaderLerpRate, LeaderChangeTreshold, NonLeaderPlayerWeight, ModuleHeight, CameraOffset,
          DestroyModuleOffsetY, SecondsLeftForFinal, MegaBananaPoints, LosePointOnDead, RespawnDuration, RespawningParticles,
          MouthBubblesPFX, RespawnVO, RespawnSFX)
};

// What the tower's parts ask for by kind: each world may have its own. One kind after the other comes, so that nobody has to understand
// them all at once.
enum class EInstGameObject { BANANA, GHOST, PLATFORM, BREAKABLE, TURNING_HALF, TURNING_FULL, MEGABANANA, TELEPORT, SPRINGBOARDS };
struct InstGameObject {
    EInstGameObject EGo = EInstGameObject::BANANA;
    Ref<SceneObject> Go; // its template
    float From = 0;      // metres up the tower: further down there are none
    RECORD(EGo, Go, From)
};

class ScrollerServerSceneContext
    : public MinigameSceneContext<ScrollerRules, ScrollerGameState, ServerPlayerManager, UIServerGameSpecific, ScrollerCameraController> {
public:
    Ref<::ScrollerRules> ScrollerRules() { return SpecificRules(); }
    Ref<ScrollerDangerManager> DangerManager() const { return m_dangerManager; }
    Ref<SceneObject> GetInstGameObject(EInstGameObject kind, float height) const; // none: there are none yet, or never
    Vector3 View();                                                               // from where one sees the tower

private:
    std::vector<InstGameObject> InstGameObjects;
    Ref<ScrollerDangerManager> m_dangerManager;

    CLASS(ScrollerServerSceneContext, SceneContext, InstGameObjects, m_dangerManager)
};
struct IScrollerSceneContextInjector {
    Ref<ScrollerServerSceneContext> ScrollerSceneContext;
};

// Lets the flood loose, and ends the game for all when the first one is at the top.
class ScrollerGameState : public InLevel<GameStateBase, IScrollerSceneContextInjector> {
public:
    void ReachedGoal(ServerPlayer& first);
    bool IsWonAtTop() const { return bool(m_FirstAtTop); }
    bool IsCheered(const ServerPlayer& player) const { return !m_FirstAtTop || m_FirstAtTop == &player; } // by those who came later

    void OnCreate() override;
    void OnDisable() override;

protected:
    void OnExitIntroToRound(FSMState* toState) override;

private:
    void OnResult(const GameplayEnterResultEvent&) { StopDanger(); }
    void OnRestart(const RestartFullGameStartedEvent&) { StopDanger(); }
    void StopDanger();

    Ref<SceneObject> m_Party;                                  // appears in the last part when somebody is at the top
    Sounds m_DangerSFX = Sounds::NONE;                         // for as long as it rises
    float m_RoundResultDelay = 2.5f, m_GameResultDelay = 2.5f; // seconds in which the winner is cheered: whichever is over first

    Ref<ServerPlayer> m_FirstAtTop;
    AudioClipHandle m_AudioSource;

    CLASS(ScrollerGameState, GameStateBase, m_Party, m_DangerSFX, m_RoundResultDelay, m_GameResultDelay)
};

// Climbs with whoever leads, and hardly ever sinks again.
class ScrollerCameraController : public InLevel<MinigameCameraBase, IScrollerSceneContextInjector> {
public:
    float finishPos = 9999; // metres: where the tower's last part begins
    float Leap() const;     // metres that it has risen with the first one's leap, and not because of its floor

    void TrackObject(Ref<SceneObject> target, float weight);
    void SwitchToGameplayCamera();
    void ShowAll(); // once the game is over

    void OnFrame() override;

private:
    Ref<ServerPlayer> Highest() const;
    Ref<ServerPlayer> Lowest() const;
    void ChooseLeader();
    void HandOver();
    void RaiseView();
    void SettleOnFinish();

    Ref<BaseTrackingCameraModule> m_GameplayCamera;

    Ref<ServerPlayer> m_CurrentLeadingPlayer, m_PrevLeadingPlayer;
    float m_PlayerTrackingLerp = 1;           // 0 to 1: how far the weight is handed over
    float m_Footing = 0;                      // metres: where the leader stood last
    float m_FirstView = 0, m_HighestView = 0; // metres: the picture's middle at the start, and the highest since
    bool m_FinishReached = false;

    CLASS(ScrollerCameraController, MinigameCameraBase, m_GameplayCamera, finishPos)
};
