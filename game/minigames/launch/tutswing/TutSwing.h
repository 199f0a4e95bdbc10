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

// The school of swinging: hold on, and let go in time for the paddling pool between two slings.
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
    Ref<SceneObject> m_Lid; // of the pool; none: it is always open

    CLASS(TutSwingGameState, TutorialGameStateBase, m_Lid)
};

// Nobody learns from a computer player: there are none.
class TutSwingPlayerManager : public ServerPlayerManager {
public:
    bool SupportsAI() const override { return false; }

    CLASS(TutSwingPlayerManager, ServerPlayerManager)
};

class TutSwingPlayer : public SwingPlayer {
public:
    void ChangeToDefaultState() override;
    void StartGameplay() override;               // not those who only watch
    std::vector<Vector3> Goals() const override; // the pool, once it is open

    CLASS(TutSwingPlayer, SwingPlayer)
};

// Throws up whoever has not learnt it yet, and back below the sling: beside the wall they would never reach it again.
class TutSwingTrampoline : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;

private:
    float PlaceFor(const SwingPlayer& player) const; // along x

    float m_Up = 65;       // newton seconds
    float m_Back = 8;      // … for each metre beside its place
    float m_Most = 30;     // … at most
    float m_Beside = .75f; // metres to which each of two makes room for the other
    Ref<Animator> m_Animator;

    std::map<Ref<SwingPlayer>, double> m_LastThrow; // game time

    CLASS(TutSwingTrampoline, BRGameObject, m_Up, m_Back, m_Most, m_Beside, m_Animator)
};
