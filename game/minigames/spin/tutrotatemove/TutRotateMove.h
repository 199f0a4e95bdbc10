#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/framework/level/TutorialParts.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/items/PickupObjectBase.h"
#include "game/minigames/spin/RotateMovePlayer.h"
#include "game/ui/host/UIServerGeneric.h"

class TutRotateMoveGameState;
class TutRotateMovePlayerManager;

// The tutorial for spinning and running with one button: players gather bananas, until the sea takes all players at the same moment.
class TutRotateMoveRules : public RotateMoveRules {
public:
    static constexpr const char* LevelName = "TutRotateMove";
    static Ref<TutRotateMoveRules> Instance() { return RulesOfLevel<TutRotateMoveRules>(); }

    CLASS(TutRotateMoveRules, RotateMoveRules)
};

class TutRotateMoveServerSceneContext : public MinigameSceneContext<TutRotateMoveRules, TutRotateMoveGameState, TutRotateMovePlayerManager,
                                                                    UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::TutRotateMoveRules> TutRotateMoveRules() { return SpecificRules(); }

    CLASS(TutRotateMoveServerSceneContext, SceneContext)
};

class TutRotateMoveGameState : public TutorialGameStateBase {
protected:
    Routine OnEnterIntroToGameCR(FSMState* fromState) override;
    void StartTutorial() override;

    CLASS(TutRotateMoveGameState, TutorialGameStateBase)
};

// There are no AI players, because nobody learns from them.
class TutRotateMovePlayerManager : public ServerPlayerManager {
public:
    bool SupportsAI() const override { return false; }

    CLASS(TutRotateMovePlayerManager, ServerPlayerManager)
};

// Stands still while its phone is disconnected.
class TutRotateMovePlayer : public TutorialPlayer<RotateMovePlayer> {
protected:
    bool CanStartIdling() const override { return IsInState(ERotatePlayerState::ROTATE) || IsInState(ERotatePlayerState::MOVE); }
    void OnDespawnEnter(FSMState* from) override;
    void OnAITutorialEnter(FSMState* from) override;
    void OnDisconnectedInTutorialEnter(FSMState* from) override;

    CLASS(TutRotateMovePlayer, RotateMovePlayer)
};

// A trigger that stops players and gives them gravity, so that they fall where there is no ground.
class TutRotateMoveSwitchGravity : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(TutRotateMoveSwitchGravity, BRGameObject)
};

// A banana that moves when it is picked up: to a new position, a short run away from all players.
class TutRotateMoveBanana : public PickupObjectBase {
public:
    bool CanPickup(ServerPlayer&) override { return true; }
    void OnPickup(ServerPlayer& player) override;

private:
    Vector3 FindPlace() const;

    Vector2 m_HalfField{4.6f, 2.8f}; // metres

    CLASS(TutRotateMoveBanana, PickupObjectBase, m_HalfField)
};
