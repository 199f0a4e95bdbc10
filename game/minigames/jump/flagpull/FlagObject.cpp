#include "FlagObject.h"
#include "engine/animation/Tween.h"
#include "FlagPullPole.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"

REGISTER(FlagRing)
REGISTER(FlagRope)
REGISTER(FlagGoal)
REGISTER(FlagObject)

// The ring that players pull

void FlagRing::GiveTo(Ref<FlagPullPlayer> player)
{
    m_From = Ring->Position();
    m_Moved = 0;
    m_Holder = player;
}

// Position of the hand that is farther from the mast.
Vector3 FlagRing::Hand() const
{
    using enum AvatarSkeletonInfo::SkeletonBones;
    const Vector3 left = m_Holder->Puppet->GetBoneTransform(HAND_TOP_L)->transform().Position();
    const Vector3 right = m_Holder->Puppet->GetBoneTransform(HAND_TOP_R)->transform().Position();
    const float mast = transform().Parent()->Position().x;
    return std::abs(left.x - mast) > std::abs(right.x - mast) ? left : right;
}

// Keeps the ring beside the mast, whose leg would hide half of a ring that is closer.
Vector3 FlagRing::BesideMast(Vector3 hand) const
{
    constexpr float leg = .25f; // metres from the pulley towards the mast
    const float mast = transform().Parent()->Position().x, side = Pulley().x < mast ? -1.f : 1.f;
    return {mast + side * std::max(side * (hand.x - mast), side * (Pulley().x - mast) - leg), hand.y, hand.z};
}

// The ring's origin is its lower rim, where hands hold it.
void FlagRing::OnAfterFrame()
{
    constexpr float quickness = 8, size = .84f; // share per second; metres from rim to rim
    const Vector3 behind = Forward * .6f;       // metres behind the apes, so that the ring hides no face
    m_Moved = std::min(m_Moved + Time::delta * quickness, 1.f);
    const Vector3 rim = Lerp(m_From, (m_Holder ? BesideMast(Hand()) : Pulley() - Up * m_RestDepth) + behind, m_Moved);
    const Vector3 way = Normalize(Pulley() - rim);
    m_Knot = rim + way * size;
    Ring->SetPosition(rim);
    Ring->SetRotation(LookRotation(Forward, way));
    Line->positions = {m_Knot, Pulley()};
    Line->object->SetActive(!m_Holder);
}

// A flag's rope

void FlagRope::Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole, Ref<Transform> flag)
{
    m_Owner = player;
    m_Pole = pole;
    m_Flag = flag;
}

void FlagRope::SetHeld(bool isHeld)
{
    if (m_Ring && m_Ring->Holder() == m_Owner)
        m_Ring->GiveTo(nullptr);
    m_Ring = isHeld ? m_Pole->RingBeside(*m_Owner) : nullptr;
    if (m_Ring)
        m_Ring->GiveTo(m_Owner);
}

void FlagRope::OnAfterFrame()
{
    constexpr float loose = .05f, tight = .17f, edge = .7f; // metres: widths of the rope, and from the flag's centre to its upper edge
    constexpr Color tow{.54f, .35f, .19f};
    const Vector3 flag = m_Flag->Position() + Up * (edge * m_Flag->WorldScale().y);
    if (m_Ring)
        Line->positions = {m_Ring->Knot(), m_Ring->Pulley(), {flag.x, m_Ring->Pulley().y, m_Ring->Pulley().z}, flag};
    else
        Line->positions = {{flag.x, m_Pole->FlagPathTop(*m_Owner)->Position().y, flag.z}, flag};
    Line->startWidth = Line->endWidth = m_Ring ? tight : loose;
    Line->startColor = Line->endColor = m_Ring ? m_Owner->avatarInfo->AvatarColor() : tow;
}

void FlagGoal::ShowWorth(float pull, bool isDoubled)
{
    constexpr float atRest = .62f; // share of its full size
    transform().SetLocalScale(m_Size * Lerp(atRest, 1.f, pull));
    Once->SetActive(!isDoubled);
    Twice->SetActive(isDoubled);
}

// The flag

static constexpr float triumphDuration = .9f; // seconds

void FlagObject::Configure(Ref<FlagPullPlayer> player, Ref<FlagPullPole> pole)
{
    m_Owner = player;
    m_Pole = pole;
    m_Goal = pole->FlagPathTop(*player)->object->InChildren<FlagGoal>();
    if (Rope)
        Rope->Configure(player, pole, FlagParent);
    ApplyPlayerColors<PlayerColoredRenderer>(player->playerData, *object, true);
}

void FlagObject::Pull(bool isPulled)
{
    m_IsMoving = isPulled;
    m_DropDelayCounter = 0;
    if (Rope)
        Rope->SetHeld(isPulled);
}

void FlagObject::Rise(float metres)
{
    Pull(true);
    m_TargetHeight = transform().Position().y + metres;
}

void FlagObject::OnPhysicsStep()
{
    if (m_HasWon)
        return;
    const FlagPullRules& rules = *m_Pole->flagPullSceneContext->FlagPullRules();
    const float top = m_Pole->PoleTop->Position().y, bottom = m_Pole->PoleBottom->Position().y;
    Vector3 place = transform().Position();
    if (m_IsMoving) {
        place.y = std::min({place.y + rules.PoleMoveSpeed * Time::step, m_TargetHeight, top});
        if (place.y >= std::min(m_TargetHeight, top))
            Rest();
    } else if ((m_DropDelayCounter += Time::step) > rules.PoleDropDelay)
        place.y = std::max(place.y - rules.PoleDropSpeed * Time::step, bottom);
    transform().SetPosition(place);
    if (place.y >= top)
        AtTop(*this);
}

void FlagObject::OnAfterFrame()
{
    if (!m_HasWon)
        ShowPull();
    if (m_Goal && !m_HasWon)
        m_Goal->ShowWorth(m_Grown, m_IsMoving && m_Owner->IsInBonusPeriod()); // doubled points are shown only while the owner pulls
    ShowMood();
    Tremble();
}

void FlagObject::Wail() { m_WailsUntil = Time::game + 1.5; }

static void ShowPart(const Ref<SceneObject>& part, bool isShown)
{
    if (part)
        part->SetActive(isShown);
}

// The flag wails while it sinks, and for a moment after its player has been thrown off the mast.
void FlagObject::ShowMood()
{
    const bool sinks = !m_IsMoving && !m_HasWon && transform().Position().y > m_Pole->PoleBottom->Position().y &&
                       m_DropDelayCounter > m_Pole->flagPullSceneContext->FlagPullRules()->PoleDropDelay;
    const bool wails = sinks || (!m_HasWon && Time::game < m_WailsUntil);
    ShowPart(Smiling, !wails);
    ShowPart(Wailing, wails);
}

// The flag that is being pulled shines, and is larger than the others.
void FlagObject::ShowPull()
{
    constexpr float quickness = 8, atRest = .8f, before = .15f; // share per second; share of its full size; metres towards the camera
    m_Grown = std::clamp(m_Grown + Time::delta * (m_IsMoving ? quickness : -quickness), 0.f, 1.f);
    ShowPart(Pulled, m_IsMoving);
    FlagParent->SetLocalScale(Vector3(Lerp(atRest, 1.f, m_Grown)));
    FlagParent->SetLocalPosition(-Forward * (before * m_Grown));
}

// The flag trembles when it is almost at the top.
void FlagObject::Tremble()
{
    constexpr float near = .8f, most = 5, quickness = 40; // metres, degrees, radians per second
    const float left = m_Pole->PoleTop->Position().y - transform().Position().y;
    const float excited = m_HasWon ? 0 : std::clamp(1 - left / near, 0.f, 1.f);
    FlagParent->SetLocalRotation(Euler(0, 180, most * excited * std::sin(static_cast<float>(Time::game) * quickness)));
}

void FlagObject::Triumph()
{
    m_HasWon = true;
    StartRoutine(TriumphCR());
}

void FlagObject::AppearAfterTriumph()
{
    const auto show = [this](bool isShown) {
        FlagParent->object->SetActive(isShown);
        if (Rope)
            Rope->object->SetActive(isShown);
    };
    show(false);
    transform().SetLocalScale(Vector3(0));
    StartDelayedAction(
        *this,
        [=, this] {
            show(true);
            ScaleTo(transform(), 1, .3f).SetEase(Ease::Back).SetClock(Clock::Game);
        },
        triumphDuration);
}

Routine FlagObject::TriumphCR()
{
    // The star above the flag vanishes, because the owner has won its points. After this share of the time, it grows back.
    constexpr float returns = .7f;
    const Vector3 size = FlagParent->LocalScale();
    Transform& goal = *m_Pole->FlagPathTop(*m_Owner);
    for (float time = 0; time < triumphDuration; time += Time::delta) {
        const float done = time / triumphDuration, back = std::max(.01f, (done - returns) / (1 - returns));
        FlagParent->SetLocalScale(size * (1 + .1f * std::sin(done * Pi)));
        transform().SetLocalScale(Vector3(1 - back));
        goal.SetLocalScale(Vector3(back));
        co_await NextFrame();
    }
    goal.SetLocalScale(Vector3(1));
    Destroy(object);
}
