#include "RunNJumpAI.h"

REGISTER(RunNJumpAI)

void RunNJumpAI::OnCreate()
{
    BaseAI::OnCreate();
    Inject(sceneContext, *object);
}

Routine RunNJumpAI::RandomPressActionButton()
{
    constexpr float sameThumb = .15f;                                                  // seconds between two presses
    const float reaction = Random::game.Range(.12f, .3f), attention = DrawAttention(); // each AI player has its own
    for (;;) {
        co_await Seconds(Random::game.Range(.08f, .16f));
        if (!m_ClientState->ActionButtonInteractable || !Runner().IsInPlay() || Runner().JumpCounter > 1)
            continue;
        Look();
        if (Worth(Predict(true)) < Worth(Predict(false)) + Reluctance() || Random::game.Value() > attention)
            continue;
        co_await Seconds(reaction * Random::game.Range(.7f, 1.3f));
        SendActionButtonDown();
        co_await NextFrame();
        SendActionButtonUp();
        co_await Seconds(sameThumb);
    }
}

float RunNJumpAI::Worth(const Prediction& prediction) const { return prediction.back().feet.y; }

// The x up to which the runner can run to that side (−1: left, 1: right) before a wall turns it; infinite if there is no such wall.
static float RoomTo(Vector3 belly, float side)
{
    constexpr float halfBody = .3f;
    for (const RayHit& hit : Physics::CastRayAll(belly, Right * side, 30, AllLayers, Triggers::Ignore))
        if (hit.collider->object->tag == "TurningWall")
            return hit.point.x - side * halfBody;
    return side * Infinity;
}

// Simulates the runner's next moments: it falls, lands, runs on and is turned by walls.
auto RunNJumpAI::Predict(bool press) const -> Prediction
{
    constexpr float step = .06f; // seconds
    const HoldJumpPlayer& runner = Runner();
    const Vector3 start = runner.MovableRoot()->Position();
    const float left = RoomTo(start + Up * .5f, -1), right = RoomTo(start + Up * .5f, 1);
    Moment now{.feet = start, .velocity = press ? runner.VelocityAfterLeap(runner.JumpCounter == 1) : runner.Velocity(), .ahead = 0};
    bool flies = press || !runner.GroundCheck;

    Prediction prediction;
    const LayerMask ground = runner.Puppet->PuppetSetup()->GroundLayerMask;
    for (; now.ahead < m_Foresight; now.ahead += step) {
        RayHit hit;
        if (flies) {
            now.velocity.y += Physics::gravity.y * step;
            const float falls = std::max(0.f, -now.velocity.y * step);
            if (falls > 0 && Physics::CastRay(now.feet + Up * .05f, -Up, hit, falls + .06f, ground, Triggers::Ignore)) {
                now.feet.y = hit.point.y;
                const float side = now.velocity.x == 0 ? runner.Direction() : now.velocity.x; // a leap may have used up the runner's speed
                now.velocity = {std::copysign(runner.Rules()->RunningForce, side), 0, 0};
                flies = false;
            }
        } else
            flies = !Physics::CastRay(now.feet + Up * .1f, -Up, hit, .4f, ground, Triggers::Ignore);
        now.feet += now.velocity * step;
        if ((now.feet.x > right && now.velocity.x > 0) || (now.feet.x < left && now.velocity.x < 0))
            now.velocity.x = -now.velocity.x;
        prediction.push_back(now);
    }
    return prediction;
}
