#pragma once
#include "game/characters/PlayerRenderers.h"
#include "game/minigames/spin/RotateMovePlayer.h"
#include "Murican.h"
#include "MuricanPickupHoldSteal.h"
#include "MuricanStick.h"

// Carries, kicks or hits the ball, depending on the game type in the rules.
class MuricanPlayer : public InLevel<RotateMovePlayer, IMuricanSceneContextInjector> {
public:
    enum class EMuricaPlayerState { ACTION = static_cast<int>(ERotatePlayerState::HIGHEST) + 1 }; // respawned, and waits for play to begin

    bool IsHoldingItem() const override { return m_MuricanBallHoldSteal && m_MuricanBallHoldSteal->HasObject(); }
    Ref<SceneObject> DropBall();     // null: it carries no ball
    void SetBallSavingMode(bool on); // on while a ball lies in front of its own goal: kicks send that ball away from the goal
    std::vector<Ref<Collider>> ToolColliders() const; // of its bat or stick; empty: it has neither
    void TriggerScoringAnimation() { ShowFeelings("Score"); }
    void TriggerLosingAnimation() { ShowFeelings("Lose"); }

    void OnCreate() override;
    void OnFrame() override;
    void OnContactStart(const Contact& contact) override;

protected:
    void OnPlayerInitialized() override;
    void OnPlayerSpawned() override;
    void OnReflectedOnWall() override;
    Routine OnRespawnEnterCR(FSMState* from) override;

private:
    eMuricanGameType GameType() const { return muricanSceneContext->MuricanRules()->GameType; }
    bool Kicks() const { return GameType() == eMuricanGameType::Soccer || GameType() == eMuricanGameType::WaterPolo; }
    void OnDistributedTeam(const DistributedTeamEvent& event);
    Ref<Transform> Tool() const { return m_HockeyStick ? Ref(&m_HockeyStick->transform()) : m_PoloBat; }
    void ChooseDirectionOfRotation() { m_DirectionOfRotation = Team == EPlayerTeam::One ? 1 : -1; }
    void OnToolTouches(const Contact& contact, Ref<SceneObject>);
    void Kick(RigidBody& ball);
    Routine LetBallPassCR(Ref<RigidBody> ball);
    Vector3 AttackDirection() const;
    Vector3 SavingKick() const;
    void TireOfCarrying();
    void OnBallChangedHands(Ref<SceneObject>);

    Ref<Transform> m_PoloBat;        // turns rigidly with the player; null: it has no bat
    Ref<MuricanStick> m_HockeyStick; // null: it has no stick

    Ref<MuricanPickupHoldSteal> m_MuricanBallHoldSteal; // null: in this sport, nobody carries the ball
    bool m_BallSavingMode = false;
    float m_BallHoldTime = 0; // seconds of carrying that count towards its slowdown

    CLASS(MuricanPlayer, RotateMovePlayer, m_PoloBat, m_HockeyStick)
};
