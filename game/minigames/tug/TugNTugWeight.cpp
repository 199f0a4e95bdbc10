#include "TugNTugWeight.h"
#include "engine/render/Camera.h"
#include "game/fx/ParticleHelper.h"
#include "TugNTugCoopObject.h"
#include "TugNTugPlayer.h"

REGISTER(TugNTugSway)
REGISTER(TugNTugRecoil)
REGISTER(TugNTugRope)

void TugNTugSway::Pull()
{
    constexpr float jump = 5; // metres per second
    m_Out.speed += jump;
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_OMNI_SINGLE_PUFFOFDUST,
                                       object->Get<TugNTugPlayer>()->VisualsRoot()->Position(), Up);
}

void TugNTugSway::OnFrame()
{
    const auto player = object->Get<TugNTugPlayer>();
    if (!player->IsAttached() || Time::delta <= 0)
        return;
    const RigidBody& body = *player->Handle()->Holder->Body();
    const Vector3 outwards = body.transform().Right() * (player->IsRight() ? -1.f : 1.f), away = body.transform().Forward();

    // Degrees of tilt for each metre per second, when the ape pulls the object (`leansIn`) or is dragged by it. `most`: largest tilt in
    // degrees.
    constexpr float leansIn = 3, isDragged = 9, most = 32;
    const float pace = glm::dot(body.Velocity(), outwards);
    m_Tilt.Advance(Time::delta, pace * (pace > 0 ? leansIn : isDragged));
    m_Out.Advance(Time::delta);
    m_Back.Advance(Time::delta);

    const Ref<Camera> camera = Camera::Main();
    const bool isCameraRight = camera && glm::dot(transform().Right(), camera->transform().Position() - transform().Position()) > 0;
    const float tilt = std::clamp(m_Tilt.value, -most, most) * (player->IsRight() ? -1 : 1);
    Transform& looks = *player->VisualsRoot();
    const Vector3 place = transform().Position() + outwards * (m_Beside + m_Out.value) + away * (m_Behind + m_Back.value);
    looks.SetPosition({std::clamp(place.x, -m_Widest, m_Widest), place.y, place.z});
    looks.SetLocalRotation(Euler(0, 0, -tilt) * Euler(0, isCameraRight ? m_Turn : -m_Turn, 0));
    m_IsCalled = m_IsCalled && player->ShowsFeelings();
    Leap(looks);
}

void TugNTugSway::LeapTo(Vector3 place)
{
    m_Stage = place;
    m_IsCalled = true;
}

void TugNTugSway::Leap(Transform& looks)
{
    constexpr float takes = .25f, height = 1.5f; // real seconds; metres
    m_Leapt = MoveTowards(m_Leapt, m_IsCalled ? 1 : 0, Time::realDelta / takes);
    const Ref<Camera> camera = Camera::Main();
    if (m_Leapt == 0 || !camera)
        return;
    const Vector3 toCamera = camera->transform().Position() - m_Stage;
    looks.SetPosition(Lerp(looks.Position(), m_Stage, m_Leapt) + Up * (height * std::sin(m_Leapt * Pi)));
    looks.SetRotation(glm::slerp(looks.Rotation(), LookRotation({toCamera.x, 0, toCamera.z}), m_Leapt));
}

void TugNTugRecoil::Hit(Vector3 where, float speed)
{
    const Ref<TugNTugCoopObject> shared = object->InParents<TugNTugCoopObject>();
    const float across = transform().ToLocalPoint(where).x, kick = 1.6f + speed * .22f;
    m_Back.speed += kick;
    m_Turn.speed += across * speed * 9;
    for (const Ref<TugNTugPlayer>& player : shared->Players())
        if (const auto sway = player->object->Get<TugNTugSway>()) // the player nearer to the hit staggers more
            sway->Stagger(kick * 1.3f * Clamp01(.5f + (player->IsRight() ? -across : across) * .5f));
}

void TugNTugRecoil::Lunge()
{
    m_Back.speed -= 3.2f;
    for (const Ref<TugNTugPlayer>& player : object->InParents<TugNTugCoopObject>()->Players())
        if (const auto sway = player->object->Get<TugNTugSway>())
            sway->Stagger(-2.2f);
}

void TugNTugRecoil::OnFrame()
{
    const Ref<RigidBody> body = object->InParents<TugNTugCoopObject>()->Body();
    constexpr float trails = 1.6f; // degrees for each metre a second
    m_Back.Advance(Time::delta);
    m_Turn.Advance(Time::delta, -trails * glm::dot(body->Velocity(), body->transform().Right()));
    transform().SetLocalPosition({0, 0, m_Back.value});
    transform().SetLocalRotation(Euler(0, m_Turn.value, 0));
}

void TugNTugRope::AttachPlayer(Ref<TugNTugPlayer> player)
{
    m_AttachedPlayer = player;
    const RubberArm left(*player->Puppet, true), right(*player->Puppet, false);
    const auto distance = [&](const RubberArm& arm) { return glm::distance(arm.Hand(), transform().Position()); };
    m_Arm = distance(left) <= distance(right) ? left : right;
}

void TugNTugRope::OnAfterFrame()
{
    const auto shared = object->InParents<TugNTugCoopObject>();
    const auto player = (m_IsRight ? shared->HandleRight() : shared->HandleLeft())->Player();
    if (player != m_AttachedPlayer)
        player ? AttachPlayer(player) : ReleasePlayer();
    if (!m_AttachedPlayer)
        return;

    constexpr float takes = .15f; // seconds to take hold or let go
    m_Hold = MoveTowards(m_Hold, player->Holds() ? 1 : 0, Time::delta / takes);
    m_Arm.Reach(transform().Position(), m_Hold);
}
