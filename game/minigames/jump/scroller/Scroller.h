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

// Four apes climb a tower that grows as they climb. They collect bananas on the way, and a flood follows them.
class ScrollerRules : public HoldJumpRules {
public:
    static constexpr const char* LevelName = "Scroller";
    static Ref<ScrollerRules> Instance() { return RulesOfLevel<ScrollerRules>(); }

    // The view
    float LeaderLerpRate = .7f;        // share of the camera weight that passes to a new leader per second
    float LeaderChangeTreshold = 1;    // metres that a player must be above the leader to take the lead
    float NonLeaderPlayerWeight = .1f; // camera weight of each other player

    // The tower
    float ModuleHeight = 12;          // metres
    float CameraOffset = 12;          // metres above the centre of the view up to which the tower is built
    float DestroyModuleOffsetY = 120; // metres below the tower's top; lower modules are destroyed
    int32_t SecondsLeftForFinal = 15; // with less time left, the next module is the last one

    // Points, and players caught by the flood
    int32_t MegaBananaPoints = 5;
    bool LosePointOnDead = false;
    float RespawnDuration = 1.2f; // seconds until a caught player is back
    Effect RespawningParticles = Effect::NONE, MouthBubblesPFX = Effect::PRT_OMNI_SINGLE_BUBBLESTREAM;
    Sound RespawnVO = Sound::SCROLLER_HYPE_BOB_BATHTIME, RespawnSFX = Sound::SCROLLER_BUBBLES;

    CLASS(ScrollerRules, HoldJumpRules, LeaderLerpRate, LeaderChangeTreshold, NonLeaderPlayerWeight, ModuleHeight, CameraOffset,
          DestroyModuleOffsetY, SecondsLeftForFinal, MegaBananaPoints, LosePointOnDead, RespawnDuration, RespawningParticles,
          MouthBubblesPFX, RespawnVO, RespawnSFX)
};

// Kinds of objects in the tower's modules. Each world may have its own template for a kind. Low in the tower, some kinds are missing, so
// that players need not understand all of them immediately.
enum class EInstGameObject { BANANA, GHOST, PLATFORM, BREAKABLE, TURNING_HALF, TURNING_FULL, MEGABANANA, TELEPORT, SPRINGBOARDS };
struct InstGameObject {
    EInstGameObject EGo = EInstGameObject::BANANA;
    Ref<SceneObject> Go; // its template
    float From = 0;      // metres: this kind appears only in modules that begin at this height or higher
    RECORD(EGo, Go, From)
};

class ScrollerServerSceneContext
    : public MinigameSceneContext<ScrollerRules, ScrollerGameState, ServerPlayerManager, UIServerGameSpecific, ScrollerCameraController> {
public:
    Ref<::ScrollerRules> ScrollerRules() { return SpecificRules(); }
    Ref<ScrollerDangerManager> DangerManager() const { return m_dangerManager; }
    Ref<SceneObject> GetInstGameObject(EInstGameObject kind, float height) const; // null: not at this height, or not in this world
    Vector3 View();                                                               // position of the camera

private:
    std::vector<InstGameObject> InstGameObjects;
    Ref<ScrollerDangerManager> m_dangerManager;

    CLASS(ScrollerServerSceneContext, SceneContext, InstGameObjects, m_dangerManager)
};
struct IScrollerSceneContextInjector {
    Ref<ScrollerServerSceneContext> ScrollerSceneContext;
};

// Starts the flood, and ends the game for all players when the first one reaches the top.
class ScrollerGameState : public InLevel<GameStateBase, IScrollerSceneContextInjector> {
public:
    void ReachedGoal(ServerPlayer& first);
    bool IsWonAtTop() const { return bool(m_FirstAtTop); }
    // The first player at the top is cheered by the others. If nobody gets there, all players are cheered.
    bool IsCheered(const ServerPlayer& player) const { return !m_FirstAtTop || m_FirstAtTop == &player; }

    void OnCreate() override;
    void OnDisable() override;

protected:
    void OnExitIntroToRound(FSMState* toState) override;

private:
    void OnResult(const GameplayEnterResultEvent&) { StopDanger(); }
    void OnRestart(const RestartFullGameStartedEvent&) { StopDanger(); }
    void StopDanger();

    Ref<SceneObject> m_Party;                                  // appears in the last module when a player reaches the top
    Sounds m_DangerSFX = Sounds::NONE;                         // plays while the flood rises
    float m_RoundResultDelay = 2.5f, m_GameResultDelay = 2.5f; // seconds for which the winner is cheered; the shorter one counts

    Ref<ServerPlayer> m_FirstAtTop;
    AudioClipHandle m_AudioSource;

    CLASS(ScrollerGameState, GameStateBase, m_Party, m_DangerSFX, m_RoundResultDelay, m_GameResultDelay)
};

// Rises with the leading player, and hardly ever sinks again.
class ScrollerCameraController : public InLevel<MinigameCameraBase, IScrollerSceneContextInjector> {
public:
    float finishPos = 9999; // metres: height at which the tower's last module begins
    float Leap() const;     // metres by which the leader's jump has raised the view above its rest position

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
    float m_PlayerTrackingLerp = 1;           // 0 to 1: how much of the camera weight the new leader has received
    float m_Footing = 0;                      // metres: height at which the leader last stood
    float m_FirstView = 0, m_HighestView = 0; // metres: height of the view at the start, and the greatest since then
    bool m_FinishReached = false;

    CLASS(ScrollerCameraController, MinigameCameraBase, m_GameplayCamera, finishPos)
};
