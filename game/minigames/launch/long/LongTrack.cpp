#include "LongTrack.h"
#include "engine/animation/Tween.h"
#include "engine/render/Renderer.h"
#include "engine/render/Surroundings.h"
#include "game/fx/ParticleHelper.h"
#include "LongCameraController.h"
#include "LongPlayerManager.h"

REGISTER(LongBongoExtraForce)
REGISTER(LongHoopBooster)
REGISTER(LongCollectibleItem)
REGISTER(LongUpcoming)
REGISTER(LongResettableItem)
REGISTER(LongPushableObject)
REGISTER(LongCannon)
REGISTER(LongDachshund)

static void Push(ServerPlayer& player, Vector3 force) { player.Puppet.As<GolfShootingPuppetBehaviour>()->ShootCharacter(force, true); }

// Drums

void LongBongoExtraForce::OnInit()
{
    InLevel::OnInit();
    m_ExtraForceSpan = longSceneContext->SpecificRules()->BongoExtraForce;
}

// Throws apes away from its skin, wherever they hit the drum. Otherwise, apes that fall short would fly back.
void LongBongoExtraForce::OnContactStart(const Contact& contact)
{
    const Ref<ServerPlayer> player = contact.object->InParents<ServerPlayer>();
    if (!player || !player->IsInState(GolfShootingPlayer::IN_AIR))
        return;
    const ContactPoint onSkin{contact.points[0].position, transform().Up()};
    Contact thrown = contact;
    thrown.points = {&onSkin, 1};
    InLevel::OnContactStart(thrown);
}

void LongBongoExtraForce::GiveForce(Vector3 forceVector, ServerPlayer& player, Vector3 hitPoint)
{
    Push(player, forceVector);
    ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems::PRT_DIR_SINGLE_PLAYERLAUNCH, hitPoint, transform().Up(),
                                              player.avatarInfo->AvatarColor());
}

// Moves the visible drum so that it appears behind the surface that throws, wherever the camera is.
void LongBongoExtraForce::OnAfterFrame()
{
    if (!m_Picture)
        return;
    const Vector3 eye = Camera::Main()->transform().Position(), here = transform().Position();
    Vector3 place = m_Picture->Position();
    place.x = eye.x + (here.x - eye.x) * (place.z - eye.z) / (here.z - eye.z);
    m_Picture->SetPosition(place);
}

// Hoops

void LongHoopBooster::OnPassedHoop(SceneObject& passedObject)
{
    constexpr float pushOfThings = 15; // newton seconds
    Log::Write(LogKind::Log, "OnPassedHoop :: " + passedObject.name);
    const Ref<RigidBody> body = passedObject.Get<RigidBody>();
    const Vector3 along = Normalize(body->Velocity());
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_BALLSCORE, transform().Position(), Up);
    if (m_Ring)
        PunchScale(*m_Ring, Vector3(.35f), .6f, 6).SetClock(Clock::Game);
    if (const Ref<ServerPlayer> player = passedObject.InParents<ServerPlayer>()) {
        Push(*player, along * longSceneContext->SpecificRules()->HoopExtraForce);
        ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems::PRT_DIR_SINGLE_PLAYERLAUNCH, transform().Position(),
                                                  -along, player->avatarInfo->AvatarColor());
    } else
        body->AddForce(along * pushOfThings, ForceMode::Impulse);
}

// Bananas

void LongCollectibleItem::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &LongCollectibleItem::RespawnCollectibles);
}

void LongCollectibleItem::OnPickup(ServerPlayer& player)
{
    InLevel::OnPickup(player);
    player.Score(m_ScoreType, object, -1); // -1: the player looks up the points
}

void LongUpcoming::OnFrame()
{
    constexpr float beside = 1.5f, quick = 4, least = .001f; // metres; share per second; smallest scale
    const auto comes = [this](const Ref<LongPlayer>& player) {
        return !player->Landed() && player->Puppet->Pelvis()->Position().x < transform().Position().x + beside;
    };
    const bool isUpcoming = std::ranges::any_of(longSceneContext->SpecificPlayerManager()->GetPlayersByDistance(), comes);
    m_Shown = MoveTowards(m_Shown, isUpcoming ? 1.f : least, quick * Time::delta);
    transform().SetLocalScale(m_Size * m_Shown);
}

// Cannons

void LongCannon::OnCreate()
{
    m_Player = object->InParents<LongPlayer>(true);
    m_Player->OnPlayerShoot.Add(this, &LongCannon::OnShoot);
}

void LongCannon::OnFirstFrame()
{
    m_Left = RubberArm(*m_Player->Puppet, true);
    m_Right = RubberArm(*m_Player->Puppet, false);
}

void LongCannon::OnFrame()
{
    m_Barrel->object->SetActive(m_Player->ShowsCannon());
    Aim();
    LeanApe();
}

void LongCannon::Aim()
{
    constexpr float quick = 25; // share of the remaining rotation per second, so that the barrel doesn't jump to a new aim
    const bool isLoading = m_Player->IsInState(GolfShootingPlayer::SHOOTING_POWER);
    if (isLoading || m_Player->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION)) {
        m_Aim = Slerp(m_Aim, m_Player->DirectionTrail()->Rotation(), Clamp01(quick * Time::delta));
        const RandomSpan force = m_Player->Rules()->ShootingForce;
        const float squeezed = isLoading ? .15f * InverseLerp(force.Min, force.Max, m_Player->ShootingForce()) : 0;
        m_Barrel->SetLocalScale({1 + squeezed / 2, 1 - squeezed, 1 + squeezed / 2});
    }
    transform().SetRotation(m_Aim);
}

// Leans the ape with the barrel, its belly towards the camera. Only the visible ape leans: it is shot from where its bodies stand.
void LongCannon::LeanApe() const
{
    constexpr float comesUpright = 500; // degrees per second, in flight
    const BasePuppetBehaviour& puppet = *m_Player->Puppet;
    Quaternion& leans = puppet.Rig()->shownTilt;
    if (!m_Player->IsInCannon())
        leans = RotateTowards(leans, Quaternion(1, 0, 0, 0), comesUpright * Time::delta);
    else if (!m_Player->IsInState(GolfShootingPlayer::IN_AIR))
        leans = m_Aim * LookRotation(-Forward) * glm::conjugate(puppet.Root()->Rotation());
}

void LongCannon::OnAfterFrame()
{
    const Ref<RagdollRig> rig = m_Player->Puppet->Rig();
    if (rig->shownTilt == Quaternion(1, 0, 0, 0))
        return;
    RaiseHead();
    if (m_Player->IsInCannon()) {
        HoldRim(m_Left, 1);
        HoldRim(m_Right, -1);
    }
    rig->MoveJointsToBones();
}

// The head looks in the same direction as if the ape stood upright, and is as upright as the neck allows.
void LongCannon::RaiseHead() const
{
    constexpr float neck = 40; // degrees
    const BasePuppetBehaviour& puppet = *m_Player->Puppet;
    const Quaternion leans = puppet.Rig()->shownTilt, aside = FromToRotation(Up, leans * Up);
    Transform& head = puppet.GetMuscle(RagdollMuscleGroup::Head).front()->target->transform();
    head.SetRotation(RotateTowards(aside, Quaternion(1, 0, 0, 0), neck) * glm::conjugate(leans) * head.Rotation());
}

// Puts a hand on the rim if it would otherwise hang down through the barrel. A waving hand keeps waving.
void LongCannon::HoldRim(RubberArm& arm, float side) const
{
    constexpr float near = .4f; // metres above the rim
    const Vector3 rim{.6f * side, 1.4f, 0}, elbow{.74f * side, .67f, 0};
    const float above = m_Barrel->ToLocalPoint(arm.Hand()).y - rim.y;
    arm.Reach(m_Barrel->ToWorldPoint(rim), Clamp01(1 - above / near), m_Barrel->ToWorldDirection(elbow));
}

void LongCannon::OnShoot(ServerPlayer&)
{
    constexpr float leaps = .5f; // seconds
    m_Barrel->SetLocalScale(Vector3(1));
    PunchScale(*m_Barrel, Up * .35f, leaps, 8).SetClock(Clock::Game);
    m_Smoke->SetActive(false);
    m_Smoke->SetActive(true);
}

// Dachshunds

void LongDachshund::OnFirstFrame()
{
    Fade();
    m_Meeting = m_Meetings.x;
    m_Place.value = m_FirstPlace = Wanted();
}

void LongDachshund::OnAfterFrame()
{
    if (longSceneContext->GameState()->IsInState(GameStateBase::INTRO_TO_GAME)) // the camera is still moving to the game's view
        m_Place.value = WantedInGreeting();
    else {
        Grow();
        m_Place.Advance(Time::delta, Wanted());
    }
    Stretch();
    Trot();
}

// Blends the dachshund with its world's haze, so that the apes are the brightest objects.
void LongDachshund::Fade()
{
    constexpr float lighter = .35f;
    const Color air = Lerp(Surroundings::Current().haze, Color(), lighter);
    for (const Ref<MeshRenderer>& part : object->AllInChildren<MeshRenderer>(true))
        for (const Ref<Material>& material : part->materials())
            material->color = Lerp(material->color, air, m_Faded);
}

// Looks as large in a wide view as in a close one, but shrinks below apes that fly.
void LongDachshund::Grow()
{
    constexpr Vector2 over{3, 5}; // metres above the ground: lower apes don't cover the dachshund's face
    const LongCameraController& view = *longSceneContext->SpecificCameraController();
    const float size = std::clamp(view.VisibleHeight() / m_HeightAtNormalSize, 1.f, m_Largest);
    m_Size.Advance(Time::delta, Lerp(size, 1, InverseLerp(over.x, over.y, view.HighestPoint())));
    transform().SetLocalScale({std::copysign(m_Size.value, transform().LocalScale().x), m_Size.value, m_Size.value});
}

// Position where the two noses meet: as close to the centre of the image as possible without a face behind an object in `m_Sights`. Such
// objects are between the noses or beside the dachshunds.
float LongDachshund::Meeting() const
{
    constexpr float sight = 1.8f;               // metres: half the width of such an object
    constexpr float cut = .5f;                  // metres of an ear that may be cut off before the dachshunds walk on
    const float withEars = 4.5f * m_Size.value; // metres from the nose to behind the ears
    const LongCameraController& view = *longSceneContext->SpecificCameraController();
    const Vector3 eye = view.Camera()->transform().Position();
    if (view.Row())
        return *view.Row();
    const float farther = (transform().Position().z - eye.z) / -eye.z; // distance from the camera, relative to the plane of play
    const float room = std::max(view.VisibleHeight() * farther * view.Camera()->Aspect() / 2 - m_Apart - withEars, 0.f);
    const float beside = m_Apart + withEars + sight, middle = std::clamp(eye.x + 1, m_Meetings.x, m_Meetings.y);

    std::vector<float> sights, places{middle};
    for (const Ref<Transform>& one : m_Sights->Children()) {
        const float behindIt = eye.x + (one->Position().x - eye.x) * farther;
        sights.push_back(behindIt);
        places.insert(places.end(), {behindIt, behindIt - beside, behindIt + beside});
    }
    const auto isGood = [&](float place) {
        constexpr float exactly = .01f; // metres
        const float reach = std::abs(place - m_Meeting) < cut ? room + cut : room;
        const auto isFree = [&](float one) { return std::abs(one - place) < exactly || std::abs(one - place) > beside - exactly; };
        return std::abs(place - eye.x) < reach && place >= m_Meetings.x && place <= m_Meetings.y && std::ranges::all_of(sights, isFree);
    };
    const auto far = [&](float place) { // prefers the current position, or they would walk to and fro behind a hoop
        return std::abs(place - middle) + std::abs(place - m_Meeting) / 2 + (isGood(place) ? 0 : 3 * room);
    };
    return std::clamp(*std::ranges::min_element(places, {}, far), eye.x - room - cut, eye.x + room + cut);
}

float LongDachshund::Wanted()
{
    constexpr float besideRow = 5.8f; // metres from the middle of all podiums
    m_Meeting = Meeting();
    const float apart = longSceneContext->SpecificCameraController()->Row() ? besideRow : m_Apart;
    return m_Meeting - std::copysign(m_FromNose * m_Size.value + apart, transform().LocalScale().x);
}

// In the introduction, the dachshund behind the cannons keeps its head in the image, and so leads the eye to the track.
float LongDachshund::WantedInGreeting() const
{
    if (transform().LocalScale().x < 0)
        return m_FirstPlace;
    constexpr float air = .9f; // metres in front of its nose
    const View view = Camera::Main()->CurrentView();
    const Vector3 edge = view.forward + view.right * view.tangent * view.aspect;
    const float atEdge = view.eye.x + edge.x / edge.z * (transform().Position().z - view.eye.z);
    return std::min(m_FirstPlace, atEdge - air - m_FromNose);
}

void LongDachshund::Stretch()
{
    constexpr float knitted = 14; // metres: length of the dachshund's pullover at scale 1
    Vector3 place = m_Front->Position();
    place.x = m_Place.value;
    m_Front->SetPosition(place);
    const Vector3 scale = m_Jumper->LocalScale();
    m_Jumper->SetLocalScale({(m_Front->LocalPosition().x - m_Jumper->LocalPosition().x) / knitted, scale.y, scale.z});
}

void LongDachshund::Trot()
{
    constexpr float stride = .5f, swings = 28, quick = 3; // metres for a radian; degrees; metres per second
    float angle = swings * Clamp01(std::abs(m_Place.speed) / quick) * std::sin(m_Place.value / stride);
    for (const Ref<Transform>& leg : m_Legs) {
        leg->SetLocalEulerAngles({0, 0, angle});
        angle = -angle;
    }
}
