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

// Tag with beehives: whoever has one loses points until they fly into somebody else.
class SwHunterRules : public SwingRules {
public:
    static constexpr const char* LevelName = "SwHunter";
    static Ref<SwHunterRules> Instance() { return RulesOfLevel<SwHunterRules>(); }

    float timeForScoring = 0; // seconds with a beehive that cost a point
    int32_t InitialPoints = 30;
    int32_t BeehiveCount = 2;

    // The camera flies to a beehive before the game, and back.
    bool IntroCameraZoomIn = false;                                               // else it begins there, and stays for a while
    Vector3 IntroCameraZoomedInOffset{0, 0, -3};                                  // metres from the beehive
    float IntroCameraZoomedInDuration = 3.5f;                                     // seconds that it stays, when it does not fly there
    float IntroCameraZoomInDuration = 1.5f, IntroCameraZoomOutDuration = 1.5f;    // seconds
    Vector3 IntroCameraZoomOutPos{0, -5.37f, -19}, IntroCameraZoomOutRotEuler{0}; // from where it sees everything
    // How far it is, by the part of the time that has passed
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

// Gives the beehives to those who lead, and takes points from whoever has one.
class SwHunterGameState : public InLevel<GameStateBase, ISwHunterSceneContextInjector> {
public:
    Ref<AttachableItem> ObjectiveItem() const { return m_ObjectiveItem; } // the last beehive; none before the introduction

protected:
    Routine OnEnterIntroToGameCR(FSMState* from) override;
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    void OnUpdateGameplayState() override;
    Routine OnEnterResultGameCR(FSMState* from) override;

private:
    void SpawnAndAttachBeehive();
    Ref<ServerPlayer> ChooseHolder() const; // none: all have one

    Ref<SceneObject> m_BeehivePrefab;

    Ref<AttachableItem> m_ObjectiveItem;
    float m_ScoringTimer = 0; // seconds

    CLASS(SwHunterGameState, GameStateBase, m_BeehivePrefab)
};

class SwHunterPlayer : public InLevel<SwingPlayer, ISwHunterSceneContextInjector> {
public:
    void Reset() override; // it keeps its beehive: there are no others
    void OnPlayerInitialized() override;

    std::vector<Vector3> Goals() const override; // with a beehive: those who have none; without one it only flees
    bool CanAttachItem(const AttachableItem& item) const override;
    void AttachItem(Ref<AttachableItem> item) override;
    void RemoveItem(Ref<AttachableItem> item) override;

    FloatingAnnouncementType NegativeScoreAnnouncementType() const override { return FloatingAnnouncementType::NormalScore; }
    void OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t, bool) override;

private:
    void TellPhone(uint8_t parameter) const;
    void Scream();

    Ref<Animator> m_Jaws; // of its beehive

    CLASS(SwHunterPlayer, SwingPlayer)
};

// Without a beehive it lets go now and then wherever that leads, but never towards somebody who has one.
class SwHunterAI : public InLevel<SwingAI, ISwHunterSceneContextInjector> {
protected:
    bool ExtraInterestCondition() override;
    bool ExtraAvoidCondition() override;

private:
    float minAvoidAngle = 60; // degrees between its way and somebody with a beehive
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
