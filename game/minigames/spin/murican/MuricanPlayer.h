#pragma once
#include "game/characters/PlayerRenderers.h"
#include "game/minigames/spin/RotateMovePlayer.h"
#include "Murican.h"
#include "MuricanPickupHoldSteal.h"
#include "MuricanStick.h"

// Plays ball as the game's type wants it: carries, kicks or hits it.
class MuricanPlayer : public InLevel<RotateMovePlayer, IMuricanSceneContextInjector> {
public:
    enum class EMuricaPlayerState { ACTION = static_cast<int>(ERotatePlayerState::HIGHEST) + 1 }; // put back, and waits for the game

    bool IsHoldingItem() const override { return m_MuricanBallHoldSteal && m_MuricanBallHoldSteal->HasObject(); }
    Ref<SceneObject> DropBall();                      // none: it has none
    void SetBallSavingMode(bool on);                  // a ball lies before its goal: kicks go away from there
    std::vector<Ref<Collider>> ToolColliders() const; // none: it has no use for a bat or stick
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
    void FaceOwnWay() { m_DirectionOfRotation = Team == EPlayerTeam::One ? 1 : -1; }
    void OnToolTouches(const Contact& contact, Ref<SceneObject>);
    void Kick(RigidBody& ball);
    Routine LetPassCR(Ref<RigidBody> ball);
    Vector3 WayOut() const;
    Vector3 SavingKick() const;
    void TireOfCarrying();
    void OnBallChangedHands(Ref<SceneObject>);

    Ref<Transform> m_PoloBat; // goes all the way round with it; none: it has no use for one, like the next
    Ref<MuricanStick> m_HockeyStick;

    Ref<MuricanPickupHoldSteal> m_MuricanBallHoldSteal; // none: nobody carries the ball
    bool m_BallSavingMode = false;
    float m_BallHoldTime = 0; // seconds that make it slower

    CLASS(MuricanPlayer, RotateMovePlayer, m_PoloBat, m_HockeyStick)
};
