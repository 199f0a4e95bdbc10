#include "RunJumpAI.h"
#include "game/minigames/jump/PlatformerTeleport.h"
#include "game/minigames/jump/RunJumpSplineFollower.h"
#include "RunJumpGhost.h"

REGISTER(RunJumpAI)

void RunJumpAI::Look()
{
    m_Others.clear();
    m_Ghosts.clear();
    m_Shortcuts.clear();
    m_Bananas.reset();
    m_IsCarrier = Player.As<RunJumpPlayer>()->IsCarrier();
    m_Coconut = runJumpSceneContext->SpecificGameState()->CoconutPlace();
    if (const Ref<SceneObject> bananas = FindByTag("Collectible"))
        m_Bananas = bananas->transform().Position();
    runJumpSceneContext->PlayerManager()->ForEach<RunJumpPlayer>([this](RunJumpPlayer& player) {
        if (&player != Player.Get())
            m_Others.push_back({player.MovableRoot()->Position(), player.Velocity(), player.IsCarrier()});
    });
    for (const Ref<RunJumpGhost>& ghost : FindAll<RunJumpGhost>())
        m_Ghosts.push_back(ghost->transform().Position());
    for (const Ref<RunJumpSplineFollower>& cannon : FindAll<RunJumpSplineFollower>())
        m_Shortcuts.push_back(cannon->transform().Position());
    for (const Ref<PlatformerTeleport>& ring : FindAll<PlatformerTeleport>())
        m_Shortcuts.push_back(ring->transform().Position());
}

static bool Meet(Vector3 feet, Vector3 others, float othersHeight)
{
    const float above = feet.y - others.y;
    return std::abs(feet.x - others.x) < .7f && above > -1.3f && above < othersHeight;
}

// The first thing that the runner would meet decides. The sooner it meets it, the more it counts.
float RunJumpAI::Worth(const Prediction& prediction) const
{
    constexpr float belly = .7f, ghostly = 1.1f, atHand = .9f, body = 1.3f, withCoconut = 2.5f; // metres
    for (const Moment& moment : prediction) {
        const Vector3 middle = moment.feet + Up * belly;
        for (const Vector3& ghost : m_Ghosts)
            if (glm::distance(ghost, middle) < ghostly)
                return m_IsCarrier ? moment.ahead - 4 : moment.ahead / 2 - 1.5f;
        for (const Runner& other : m_Others) {
            if (!Meet(moment.feet, other.feet + Right * other.velocity.x * moment.ahead, other.isCarrier ? withCoconut : body))
                continue;
            if (m_IsCarrier)
                return moment.ahead - 4;
            return other.isCarrier ? 4 - moment.ahead : moment.ahead / 3 - .7f;
        }
        if (std::ranges::any_of(m_Shortcuts, [&](Vector3 way) { return glm::distance(way, moment.feet) < atHand; }))
            return 1 - moment.ahead; // a shortcut leads to the coconut, or takes the carrier away from others
        if ((!m_IsCarrier && m_Coconut && glm::distance(*m_Coconut, middle) < atHand) ||
            (m_Bananas && glm::distance(*m_Bananas, middle) < atHand))
            return 4 - moment.ahead;
    }
    const Vector3 end = prediction.back().feet;
    if (m_IsCarrier || !m_Coconut)
        return -.1f * end.y; // players see the ape best when it is low down
    const auto near = [end](Vector3 what) { return -.5f * std::abs(what.y - end.y) - .08f * std::abs(what.x - end.x); };
    return std::max(near(*m_Coconut), m_Bananas ? near(*m_Bananas) : -Infinity);
}

float RunJumpAI::Reluctance() const
{
    const bool isBelow = m_Coconut && !m_IsCarrier && m_Coconut->y < Player->MovableRoot()->Position().y - 1;
    return isBelow ? 1.2f : .4f; // a coconut below: the runner gets there by falling
}
