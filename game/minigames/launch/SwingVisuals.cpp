#include "SwingVisuals.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/characters/PuppetSetup.h"
#include "game/level/hazards/FrightensPlayers.h"
#include "game/session/TarvoxenSettings.h"
#include "SwingPlayer.h"
#include "SwingRope.h"
#include "SwingRules.h"

REGISTER(SwingAimingArm)
REGISTER(SwingVisualOffset)
REGISTER(SwingFlightPreview)
REGISTER(SwingSlingArrow)

// The sling at which the player waits, before the game and after each respawn, or null. A player who still waits when the game ends stays
// there.
static Ref<SwingSling> SlingWhereItWaits(const SwingPlayer& player)
{
    using enum SwingPlayer::EState;
    const bool isLeftOver = player.IsInState(RESULT) && player.Rope() && !player.Rope()->IsConnected();
    const bool isWaiting = !player.CurrentState() || player.IsInState(RESPAWN) || player.IsInState(AI_TUTORIAL) ||
                           player.IsInState(SwingPlayer::EPlayerState::IDLE) || isLeftOver;
    return isWaiting ? player.GetNearestSling(player.Rules()->MaxArmLenght) : nullptr;
}

void SwingAimingArm::OnFirstFrame()
{
    m_Player = object->Get<SwingPlayer>();
    m_Arm = RubberArm(*m_Player->Puppet, true);
}

void SwingAimingArm::Choose(bool left)
{
    if (left == m_IsLeft)
        return;
    m_Arm.SetScale(1);
    m_Arm.SetHandScale(1);
    m_Arm.Relax();
    m_Arm = RubberArm(*m_Player->Puppet, m_IsLeft = left);
}

// Position of the hand on the sling: on the rim, on the side of the arm's shoulder.
Vector3 SwingAimingArm::Rim(const SwingSling& sling) const
{
    constexpr float behind = .12f; // metres from the plane of play: slings hang behind heads
    const Vector3 middle = sling.transform().Position();
    Vector3 way = m_Arm.Shoulder() + m_Player->AvatarView->DrawOffset - middle;
    way.z = 0;
    return middle + Normalize(way) * sling.m_Rim + Forward * behind;
}

std::optional<Vector3> SwingAimingArm::Target() const
{
    const bool reachesOut = m_Player->IsInState(SwingPlayer::EPlayerState::IN_AIR) && m_Player->Reach() > 0;
    Ref<SwingSling> sling = SlingWhereItWaits(*m_Player);
    if (!sling)
        sling = reachesOut ? m_Player->GetNearestSling(m_Player->Rules()->MaxCheckNearestSlingLength) : m_Player->CurrentSling();
    return sling ? std::optional(Rim(*sling)) : std::nullopt;
}

void SwingAimingArm::OnAfterFrame()
{
    constexpr float gives = 1.3f; // times the arm's length: a longer arm would look like a hose
    const MechanicsTweakables& tuning = *TarvoxenSettings::MechanicsTweakables();
    Choose(m_Player->AvatarView->DrawOffset.x <= 0 || !SlingWhereItWaits(*m_Player));
    const std::optional<Vector3> target = Target();
    m_Arm.SetScale(target ? tuning.SwingAlmostGrabArmScale : 1);
    m_Arm.SetHandScale(target ? tuning.SwingAlmostGrabHandScale / tuning.SwingAlmostGrabArmScale : 1);
    m_Arm.Relax();
    if (!target)
        return;
    const Vector3 aside = m_Player->AvatarView->DrawOffset, shoulder = m_Arm.Shoulder() + aside;
    const Vector3 hand = MoveTowards(shoulder, *target, m_Arm.Length() * gives);
    const Vector3 way = Normalize(*target - shoulder);
    m_Arm.Reach(hand - aside + way * tuning.SwingHandOffset + glm::cross(Forward, way) * tuning.SwingHandRightOffset);
    m_Arm.TurnHand(Euler(tuning.SwingHandRotation));
    if (const Ref<SwingRope> rope = m_Player->Rope())
        rope->ShowLasso(hand, *target);
}

void SwingVisualOffset::OnFirstFrame()
{
    constexpr float aside = .1f; // metres
    m_Player = object->Get<SwingPlayer>();
    const Ref<SwingSling> sling = SlingWhereItWaits(*m_Player);
    m_IsOnRight = sling && m_Player->transform().Position().x > sling->transform().Position().x + aside;
}

// Distance by which the visible ape must be raised to keep its head out of the ground, in metres. Negative while the head is above the
// ground.
float SwingVisualOffset::ToGround() const
{
    constexpr float above = .5f, tall = 1.2f; // metres searched above the hip, which may be in the ground, and below it at natural size
    const PlayerAvatarView& view = *m_Player->AvatarView;
    const float size = view.transform().WorldScale().y;
    RayHit ground;
    const bool isNear = Physics::CastRay(view.Hip() + Up * above, -Up, ground, above + tall * size,
                                         m_Player->Puppet->PuppetSetup()->GroundLayerMask, Triggers::Ignore);
    const Ref<RigidBody> body = isNear ? ground.collider->Body() : nullptr;
    if (!isNear || (body && !body->kinematic)) // a ball that the ape hits must not lift it
        return -Infinity;
    return ground.point.y - view.LowestOfHead();
}

// Greatest distance by which the visible ape may be raised, in metres. Above the ceiling are the scores, so it is negative if the head must
// be lowered.
float SwingVisualOffset::ToCeiling() const
{
    constexpr float tall = 1.2f; // metres from its hip, at natural size
    const PlayerAvatarView& view = *m_Player->AvatarView;
    RayHit ceiling;
    const bool isNear =
        Physics::CastRay(view.Hip(), Up, ceiling, tall * view.transform().WorldScale().y, LayerMask::Of({"Wall"}), Triggers::Ignore);
    return isNear ? ceiling.point.y - view.HighestOfHead() : Infinity;
}

void SwingVisualOffset::OnAfterFrame()
{
    constexpr float seconds = .33f;                             // until the ape is drawn at its bodies again
    const Vector3 beside(m_IsOnRight ? .36f : -.36f, -.06f, 0); // metres at natural size
    PlayerAvatarView& view = *m_Player->AvatarView;
    const bool isWaiting = SlingWhereItWaits(*m_Player) != nullptr;
    m_Waits = MoveTowards(m_Waits, isWaiting ? 1 : 0, Time::delta / seconds);
    view.Animator()->SetBool("OnRight", isWaiting && m_IsOnRight);
    view.DrawOffset = beside * m_Waits * view.transform().WorldScale().y;
    view.DrawOffset += Up * std::max(ToGround(), std::min(ToCeiling(), 0.f));
}

void SwingFlightPreview::OnFirstFrame()
{
    m_Player = object->InParents<SwingPlayer>();
    ApplyPlayerColors<PlayerColoredRenderer>(m_Player->playerData, *object, true);
    for (const Ref<FrightensPlayers>& danger : m_Player->sceneContext->object->AllInChildren<FrightensPlayers>())
        m_Dangers.push_back({{.place = danger->transform().Position()}, danger->transform()});
}

// Measures the velocity and acceleration of dangerous objects, which circle or oscillate, to predict where they will be soon. Runs in the
// physics step, because some of them don't move in every frame.
void SwingFlightPreview::OnPhysicsStep()
{
    constexpr float smooth = .1f, fast = 20; // seconds; metres per second: a faster object has been teleported
    for (Danger& danger : m_Dangers) {
        const Vector3 before = danger.velocity, place = danger.thing->Position();
        const Vector3 velocity = (place - std::exchange(danger.place, place)) / Time::step;
        if (glm::length(velocity) > fast)
            continue;
        danger.velocity = Lerp(before, velocity, Time::step / smooth);
        danger.acceleration = Lerp(danger.acceleration, (danger.velocity - before) / Time::step, Time::step / smooth);
    }
}

bool SwingFlightPreview::IsDangerous(Vector3 place, float seconds) const
{
    constexpr float near = 1.2f; // metres between the centres of the object and an ape
    return std::ranges::any_of(m_Dangers, [&](const Danger& danger) {
        const Vector3 then = danger.place + danger.velocity * seconds + danger.acceleration * (seconds * seconds / 2);
        return danger.thing->object->IsActive() && glm::distance(then, place) < near;
    });
}

void SwingFlightPreview::Flight::Advance(float seconds)
{
    place += velocity * seconds + Physics::gravity * (seconds * seconds / 2);
    velocity += Physics::gravity * seconds;
}

std::optional<SwingFlightPreview::Flight> SwingFlightPreview::Begin() const
{
    constexpr float lags = .12f; // seconds after the catch in which the body lags behind its rope
    if (!m_Player->PlayerInputEnabled || m_Player->stateTime() < lags)
        return {};
    const Ref<SwingRope> rope = m_Player->Rope();
    const Vector3 impulse = m_Player->ReleaseImpulse();
    if (!rope || !rope->IsConnected() || impulse == Vector3(0))
        return {};
    const Vector3 sling = rope->transform().Position(), from = m_Player->SpineBody()->Position();
    const Quaternion turn = AngleAxis(rope->RotationRate() * m_ReactionTime, -Forward);
    return Flight{sling + turn * (from - sling), turn * impulse / SwingPlayer::weight};
}

std::optional<Vector3> SwingFlightPreview::Target(Flight flight) const
{
    constexpr float step = .05f, aside = 50; // seconds, degrees
    std::vector<Vector3> goals = m_Player->Goals();
    std::erase_if(goals, [&](Vector3 goal) { return Angle(flight.velocity, goal - flight.place) > aside; });
    for (float time = step; time < m_LooksAhead; time += step) {
        flight.Advance(step);
        if (IsDangerous(flight.place, m_ReactionTime + time))
            return {};
        for (const Vector3& goal : goals)
            if (glm::distance(goal, flight.place) < m_Near)
                return goal;
    }
    return {};
}

std::vector<SwingFlightPreview::Flight> SwingFlightPreview::Way(Flight flight, std::optional<Vector3> target) const
{
    constexpr float step = .01f; // seconds: small, so that the path starts right at `m_Clear`
    std::vector<Flight> way;
    const Vector3 from = flight.place;
    if (target && glm::distance(from, *target) < m_Clear)
        return way; // an arrow beyond the target would point away from it
    while (glm::distance(from, flight.place) < m_Clear)
        flight.Advance(step);
    const size_t most = target ? m_Dots.size() : m_MarksWithoutGoal;
    float nearest = Infinity; // metres from the target; some flights pass beside it
    while (way.size() < most) {
        const float left = target ? glm::distance(flight.place, *target) : 0;
        if (target && !way.empty() && (left <= m_Clear || left > nearest))
            break;
        nearest = left;
        way.push_back(flight);
        flight.Advance(m_Apart / glm::length(flight.velocity));
    }
    return way;
}

void SwingFlightPreview::Show(SceneObject& mark, const Flight& at, float size)
{
    constexpr float behind = .6f; // metres behind the flight, so that it covers no face
    mark.transform().SetPosition(at.place + Forward * behind);
    mark.transform().SetRotation(LookRotation(-Forward, at.velocity));
    mark.transform().SetLocalScale(Vector3(size));
}

void SwingFlightPreview::OnAfterFrame()
{
    // Scales of the dots, which grow from the ape to the arrowhead. So players see from afar whose path it is. Equal dots would look like
    // a string of beads.
    constexpr float first = .4f, last = .8f;
    const std::optional<Flight> flight = Begin();
    const std::optional<Vector3> target = flight ? Target(*flight) : std::nullopt;
    const std::vector<Flight> way = flight ? Way(*flight, target) : std::vector<Flight>();
    const float size = target ? m_Large : m_Small;
    for (size_t i = 0; i < m_Dots.size(); ++i) {
        m_Dots[i]->SetActive(i + 1 < way.size()); // the last position is the arrowhead's
        if (i + 1 < way.size())
            Show(*m_Dots[i], way[i], size * Lerp(first, last, static_cast<float>(i + 1) / way.size()));
    }
    m_Head->SetActive(target && !way.empty());
    m_Pointer->SetActive(!target && !way.empty());
    if (!way.empty())
        Show(target ? *m_Head : *m_Pointer, way.back(), size);
}

void SwingSlingArrow::Init(Ref<SwingPlayer> player)
{
    m_Player = player;
    ApplyPlayerColors(player->playerData, *object, true);
}

void SwingSlingArrow::OnAfterFrame()
{
    Vector3 way = m_TargetPos - transform().Position();
    way.z = 0;
    SetRotation(way);
    SetSize(way);
}

void SwingSlingArrow::SetRotation(Vector3 way)
{
    const Quaternion there = AngleAxis(SignedAngle(Right, way, Forward), Forward);
    m_ArrowPivot->SetRotation(RotateTowards(m_ArrowPivot->Rotation(), there, m_Player->Rules()->SlingArrowRotSpeed * Time::delta));
}

void SwingSlingArrow::SetSize(Vector3 way)
{
    constexpr float thick = 50; // canvas units
    const SwingRules& rules = *m_Player->Rules();
    const float grown = Clamp01(static_cast<float>(Time::game - m_TimeStarted) * rules.SlingArrowScaleSpeed);
    const float length = std::min(glm::length(way), rules.MaxArmLenght) / transform().WorldScale().x;
    m_ArrowImage->sizeDelta = {grown * length, thick};
}
