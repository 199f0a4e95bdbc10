#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/items/Items.h"
#include "game/minigames/launch/SwingAI.h"
#include "game/minigames/launch/SwingRules.h"
#include "game/ui/host/UIServerGeneric.h"

class SwHunterCameraController;
class SwHunterGameState;

// Tag with beehives: a player that has one loses points until they pass it on by flying into another player.
class SwHunterRules : public SwingRules {
public:
    static constexpr const char* LevelName = "SwHunter";
    static Ref<SwHunterRules> Instance() { return RulesOfLevel<SwHunterRules>(); }

    float timeForScoring = 0; // seconds: holding a beehive for so long costs a point
    int32_t InitialPoints = 30;
    int32_t BeehiveCount = 2;

    // The camera flies to a beehive before the game, and back.
    bool IntroCameraZoomIn = false;                                               // false: it begins at the beehive and stays for a while
    Vector3 IntroCameraZoomedInOffset{0, 0, -3};                                  // metres from the beehive
    float IntroCameraZoomedInDuration = 3.5f;                                     // seconds that it stays, if IntroCameraZoomIn is false
    float IntroCameraZoomInDuration = 1.5f, IntroCameraZoomOutDuration = 1.5f;    // seconds
    Vector3 IntroCameraZoomOutPos{0, -5.37f, -19}, IntroCameraZoomOutRotEuler{0}; // from there it sees the whole level
    // Progress of the camera on its way, by the share of the time that has passed: both from 0 to 1
    ValueCurve IntroCameraZoomInXAxis = ValueCurve::Linear(0, 0, 1, 1), IntroCameraZoomOutXAxis = IntroCameraZoomInXAxis;
    ValueCurve IntroCameraZoomInYAxis = IntroCameraZoomInXAxis, IntroCameraZoomOutYAxis = IntroCameraZoomInXAxis;
    ValueCurve IntroCameraZoomInZAxis = IntroCameraZoomInXAxis, IntroCameraZoomOutZAxis = IntroCameraZoomInXAxis;
    ValueCurve IntroCameraZoomInRotInterpolationCurve = IntroCameraZoomInXAxis;
    ValueCurve IntroCameraZoomOutRotInterpolationCurve = IntroCameraZoomInXAxis;

    CLASS(SwHunterRules, SwingRules, timeForScoring, InitialPoints, BeehiveCount, IntroCameraZoomIn, IntroCameraZoomedInOffset,
          IntroCameraZoomedInDuration, IntroCameraZoomInDuration, IntroCameraZoomOutDuration, IntroCameraZoomOutPos,
          IntroCameraZoomOutRotEuler, IntroCameraZoomInXAxis, IntroCameraZoomOutXAxis, IntroCameraZoomInYAxis, IntroCameraZoomOutYAxis,
          IntroCameraZoomInZAxis, IntroCameraZoomOutZAxis, IntroCameraZoomInRotInterpolationCurve, IntroCameraZoomOutRotInterpolationCurve)
};

class SwHunterServerSceneContext
    : public MinigameSceneContext<SwHunterRules, SwHunterGameState, ServerPlayerManager, UIServerGameSpecific, SwHunterCameraController> {
public:
    Ref<::SwHunterRules> SwHunterRules() { return SpecificRules(); }

    CLASS(SwHunterServerSceneContext, SceneContext)
};
struct ISwHunterSceneContextInjector {
    Ref<SwHunterServerSceneContext> swHunterSceneContext;
};

// Gives the beehives to the leading players, and takes points from the players that have one.
class SwHunterGameState : public InLevel<GameStateBase, ISwHunterSceneContextInjector> {
public:
    Ref<AttachableItem> ObjectiveItem() const { return m_ObjectiveItem; } // the last beehive; null before the introduction

protected:
    Routine OnEnterIntroToGameCR(FSMState* from) override;
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    void OnUpdateGameplayState() override;
    Routine OnEnterResultGameCR(FSMState* from) override;

private:
    void SpawnAndAttachBeehive();
    Ref<ServerPlayer> ChooseHolder() const; // null: all players have one

    Ref<SceneObject> m_BeehivePrefab;

    Ref<AttachableItem> m_ObjectiveItem;
    float m_ScoringTimer = 0; // seconds

    CLASS(SwHunterGameState, GameStateBase, m_BeehivePrefab)
};

class SwHunterPlayer : public InLevel<SwingPlayer, ISwHunterSceneContextInjector> {
public:
    void Reset() override; // keeps its beehive, because it would not be replaced
    void OnPlayerInitialized() override;

    std::vector<Vector3> Goals() const override; // with a beehive: the players without one; without a beehive: none, it only flees
    bool CanAttachItem(const AttachableItem& item) const override;
    void AttachItem(Ref<AttachableItem> item) override;
    void RemoveItem(Ref<AttachableItem> item) override;

    FloatingAnnouncementType NegativeScoreAnnouncementType() const override { return FloatingAnnouncementType::NormalScore; }
    void OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t, bool) override;

private:
    void SetPhoneParameter(uint8_t parameter) const;
    void Scream();

    Ref<Animator> m_Jaws; // of its beehive; null without one

    CLASS(SwHunterPlayer, SwingPlayer)
};

// AI player. Without a beehive, it sometimes lets go in any direction, but never towards a player that has one.
class SwHunterAI : public InLevel<SwingAI, ISwHunterSceneContextInjector> {
protected:
    bool ExtraInterestCondition() override;
    bool ExtraAvoidCondition() override;

private:
    float minAvoidAngle = 60; // degrees between its flight and a player with a beehive, at least
    float chanceToReleaseWhenNotInDirectionOfBeehive = .1f;

    CLASS(SwHunterAI, SwingAI, minAvoidAngle, chanceToReleaseWhenNotInDirectionOfBeehive)
};

// Shows who has a beehive before the game begins.
class SwHunterCameraController : public InLevel<MinigameCameraBase, ISwHunterSceneContextInjector> {
public:
    void StartIntroCamera() override { StartRoutine(AnimateIntroCamera()); }

private:
    Routine AnimateIntroCamera();

    CLASS(SwHunterCameraController, MinigameCameraBase)
};
