#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/ParticleList.h"
#include "game/minigames/launch/SwingPlayer.h"
#include "game/minigames/launch/SwingRules.h"
#include "game/ui/host/UIServerGeneric.h"

class JumperGameState;

// Apes swing on slings above the ground, and score by flying into the cubes between them.
class JumperRules : public SwingRules {
public:
    using Particles = ParticleList::ParticleSystems;
    static constexpr const char* LevelName = "Jumper";
    static Ref<JumperRules> Instance() { return RulesOfLevel<JumperRules>(); }

    Particles RemoveFromTargetParticle = Particles::PRT_OMNI_SINGLE_GUBBODISAPPEAR;

    CLASS(JumperRules, SwingRules, RemoveFromTargetParticle)
};

// Follows all apes if the level's camera module can track objects.
class JumperCameraController : public MinigameCameraBase {
public:
    void TrackObject(Ref<SceneObject> target, float weight);

    CLASS(JumperCameraController, MinigameCameraBase)
};

class JumperServerSceneContext
    : public MinigameSceneContext<JumperRules, JumperGameState, ServerPlayerManager, UIServerGameSpecific, JumperCameraController> {
public:
    Ref<::JumperRules> JumperRules() { return SpecificRules(); }

    CLASS(JumperServerSceneContext, SceneContext)
};
struct IJumperSceneContextInjector {
    Ref<JumperServerSceneContext> jumperSceneContext;
};

class JumperGameState : public GameStateBase {
protected:
    Routine OnEnterGameplayStateCR(FSMState* from) override;
    void OnGameTimerFinished() override;
    bool CanFinishTheGame() override; // true when no ape is in the air

    CLASS(JumperGameState, GameStateBase)
};

class JumperPlayer : public SwingPlayer {
public:
    enum class EJumperPlayerState { IN_FINISH_LINE = static_cast<int>(EPlayerState::HIGHEST) + 1 }; // sticks to a cube

    void SplatOnTarget(Transform& target, int32_t points);
    void SetSplatPlace(Vector2 fromMiddle); // metres from the target's centre
    bool IsSplatted() const { return m_IsSplatted; }
    std::vector<Vector3> Goals() const override; // the cubes that are worth most
    bool CanAttach() const override { return SwingPlayer::CanAttach() && !IsInState(EJumperPlayerState::IN_FINISH_LINE); }
    bool CanAttachItem(const AttachableItem& item) const override; // only in play: apes that stick to a cube can't steal items
    void PlayerHitByGhost(int32_t ghostMode, Vector3 force) override;
    void ShowIntro(int introId) override;

    void OnCreate() override;
    void OnPlayerInitialized() override;
    void OnPlayerRespawnedAndVisible() override;

protected:
    Routine OnRespawnEnterCR(FSMState* from) override;
    void OnResultEnter(FSMState* from) override;

private:
    Routine OnFinishLineEnterCR(FSMState* from);
    Routine StickToTarget();

    std::vector<Ref<Transform>> m_BestCubes;
    Ref<Transform> m_SplatTarget; // the cube that it sticks to; null otherwise
    Vector3 m_SplatPlace{0};      // from the target's centre
    bool m_IsSplatted = false;

    CLASS(JumperPlayer, SwingPlayer)
};
