#include "PongCourt.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "game/minigames/tug/TugNTugCoopObject.h"

REGISTER(PongBallForce)
REGISTER(PongGoal)
REGISTER(PongBallRespawner)

Vector3 PongBallForce::LaunchDirection() const
{
    const std::vector<Ref<SceneObject>>& goals = pongSceneContext->SpecificGameState()->Goals();
    if (goals.empty())
        return TugNTugBallForce::LaunchDirection();
    const Vector3 place = transform().Position();
    const auto distance = [&](const Ref<SceneObject>& goal) { return glm::distance(goal->transform().Position(), place); };
    const auto farthest =
        *std::max_element(goals.begin(), goals.end(), [&](const auto& one, const auto& other) { return distance(one) < distance(other); });
    const int most = pongSceneContext->PongRules()->MaxAngleDeviationOnLaunch;
    return Euler(0, static_cast<float>(Random::game.Range(-most, most)), 0) * (farthest->transform().Position() - place);
}

void PongGoal::OnTriggerEnter(Collider& other)
{
    const Ref<PongGameState> game = pongSceneContext->SpecificGameState();
    if (other.object->tag == "Objective" &&
        game->GoalNotify(m_TeamToScore, other.object, m_TeamToScore == EPlayerTeam::One ? "Spawner2" : "Spawner1"))
        m_Bulge.speed += 6;
}

void PongGoal::OnFrame()
{
    m_Bulge.Advance(Time::delta);
    m_Net->SetLocalScale({1, 1 - m_Bulge.value * .3f, std::max(.3f, 1 + m_Bulge.value)});
    const bool wasComing = std::exchange(m_IsBallComing, IsBallPastShield());
    if (m_IsBallComing && !wasComing)
        FrightenDefenders();
}

bool PongGoal::IsBallPastShield() const
{
    constexpr float deep = 1.6f; // metres from the shield to the goal
    const Ref<SceneObject> ball = pongSceneContext->SpecificGameState()->Ball();
    if (!ball)
        return false;
    const float way = transform().Position().z - ball->transform().Position().z;
    return std::abs(way) < deep && way * ball->Get<RigidBody>()->Velocity().z > 0;
}

void PongGoal::FrightenDefenders() const
{
    const auto players = pongSceneContext->SpecificPlayerManager();
    for (const Ref<ServerPlayer>& player : players->GetPlayersForTeam(Opponent(m_TeamToScore)))
        player->SetAnimationTrigger("Frightened");
}

void PongBallRespawner::Caught(TugNTugBall& ball, const std::string& spawner)
{
    pongSceneContext->SpecificGameState()->GoalNotify(EPlayerTeam::None, ball.object, spawner);
}
