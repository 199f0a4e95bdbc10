#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/level/TutorialGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/launch/SwingPlayer.h"
#include "game/minigames/launch/SwingRules.h"
#include "game/ui/host/UIServerGeneric.h"

class TutSwingGameState;
class TutSwingPlayerManager;

// Tutorial for swinging: hold on to a sling, and let go at the right moment to land in the paddling pool between two slings.
class TutSwingRules : public SwingRules {
public:
    static constexpr const char* LevelName = "TutSwing";
    static Ref<TutSwingRules> Instance() { return RulesOfLevel<TutSwingRules>(); }

    CLASS(TutSwingRules, SwingRules)
};

class TutSwingServerSceneContext
    : public MinigameSceneContext<TutSwingRules, TutSwingGameState, TutSwingPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
    CLASS(TutSwingServerSceneContext, SceneContext)
};

class TutSwingGameState : public TutorialGameStateBase {
public:
    bool IsPoolOpen() const { return !m_Lid || !m_Lid->IsActive(); }

protected:
    Routine OnEnterGameplayStateCR(FSMState* from) override;

private:
    Ref<SceneObject> m_Lid; // covers the pool; null: the pool is always open

    CLASS(TutSwingGameState, TutorialGameStateBase, m_Lid)
};

// There are no AI players, because nobody would learn from them.
class TutSwingPlayerManager : public ServerPlayerManager {
public:
    bool SupportsAI() const override { return false; }

    CLASS(TutSwingPlayerManager, ServerPlayerManager)
};

class TutSwingPlayer : public SwingPlayer {
public:
    void ChangeToDefaultState() override;
    void StartGameplay() override;               // not for players that only watch
    std::vector<Vector3> Goals() const override; // the pool, once it is open

    CLASS(TutSwingPlayer, SwingPlayer)
};

// Throws apes that miss the pool back up to below the sling. Beside the wall, they would never reach the sling again.
class TutSwingTrampoline : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

private:
    float PlaceFor(const SwingPlayer& player) const; // x position to which it throws the player

    float m_Up = 65;       // newton seconds upwards
    float m_Back = 8;      // newton seconds sideways, for each metre from PlaceFor
    float m_Most = 30;     // newton seconds sideways, at most
    float m_Beside = .75f; // metres by which each of two apes makes room for the other
    Ref<Animator> m_Animator;

    std::map<Ref<SwingPlayer>, double> m_LastThrow; // game time

    CLASS(TutSwingTrampoline, BRGameObject, m_Up, m_Back, m_Most, m_Beside, m_Animator)
};
