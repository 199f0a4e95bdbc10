#include "TugInBeehive.h"
#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/minigames/tug/TugNTugCoopObject.h"

REGISTER(TugInPaintExplosion)
REGISTER(TugInBalloon)
REGISTER(TugBalloonCondition)
REGISTER(TugInBombExploder)

using Sounds = AudioList::Sounds;

// Honey

void TugInPaintExplosion::OnCreate()
{
    PaintSplash::OnCreate();
    if (m_ExplosionParticles)
        m_ExplosionParticles->object->SetActive(false);
}

void TugInPaintExplosion::ShowWhole(bool isWhole)
{
    for (const Ref<Collider>& part : m_TurnOffColliders)
        part->SetEnabled(isWhole);
    for (const Ref<Renderer>& part : m_TurnOffRenderers)
        part->SetEnabled(isWhole);
}

void TugInPaintExplosion::BombHit()
{
    ShowWhole(false);
    for (const Ref<Renderer>& part : m_ColoredRenderers)
        for (const Ref<Material>& material : part->materials()) {
            material->color = m_PaintColor;
            material->Set("_EmissionColor", m_PaintColor);
        }
    if (m_ExplosionParticles) {
        RididiParticleSystem::SetColorsOf(*m_ExplosionParticles->object, m_PaintColor);
        m_ExplosionParticles->object->SetActive(true);
        m_ExplosionParticles->Play();
    }
    Brush()->m_Color = m_PaintColor;
    m_Splash = StartRoutine(SplashCR());
}

float TugInPaintExplosion::BombClean()
{
    constexpr float rest = .1f, broader = 2; // `rest`: seconds; `broader`: brush size relative to that of the honey
    m_Splash.Stop();                         // the honey may still be spreading, if a player has touched it early
    Brush()->m_Erase = true;
    if (m_ExplosionParticles) // the drops lie in the honey, so hide them with it
        m_ExplosionParticles->object->SetActive(false);
    m_Splash = StartRoutine(SplashCR(broader));
    return m_BombSplashingTime + rest;
}

// Flying

void TugInBalloon::OnCreate()
{
    TugInForceMovingObject::OnCreate();
    m_CollisionSensor->TriggerEnterEvent.Add(this, &TugInBalloon::OnAreaEnter);
    m_CollisionSensor->TriggerExitEvent.Add(this, &TugInBalloon::OnAreaExit);
    m_AreaTrigger->SetEnabled(false);
}

void TugInBalloon::Arm()
{
    if (m_IsArmed || HasBurst())
        return;
    m_IsArmed = true;
    if (const auto animator = m_Visuals->Get<Animator>())
        animator->SetTrigger("Trembles");
    if (m_ArmedLook)
        m_ArmedLook->SetActive(true);
}

void TugInBalloon::OnContactStart(const Contact& contact)
{
    const auto shared = contact.collider->object->InParents<TugNTugCoopObject>();
    if (!shared || HasBurst())
        return;
    AudioHelper::PlayAudio(Sounds::GEN_BALLBOUNCE);
    AudioHelper::PlayAudio(Sounds::GEN_CH_HIT_WALL);
    shared->PlayGubboHitBallAudioReal();
    if (m_IsArmed)
        Explode();
}

// Bursting

void TugInBalloon::Explode()
{
    if (HasBurst())
        return;
    Stop();
    m_IsArmed = false;
    transform().SetRotation(Quaternion(1, 0, 0, 0));
    if (tugNTugSceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY))
        AudioHelper::PlayAudio(Sounds::TUGIN_HYPE_BOB_HONEY);
    AudioHelper::PlayAudio(Sounds::GEN_BEEHIVE_EXPLODE);
    const Vector3 place = transform().Position();
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_OMNI_SINGLE_BEEHIVEBREAK, place, ParticleHelper::ToCamera(place));
    constexpr float farthest = 2.7f; // metres from the middle, so that the honey stays on the field
    transform().SetPosition({std::clamp(place.x, -farthest, farthest), place.y, place.z});
    if (const auto camera = tugNTugSceneContext->CameraController())
        camera->ShakeMedium();
    Destroy(std::exchange(m_Visuals, nullptr));
    object->Get<Collider>()->SetEnabled(false);
    if (const auto honey = Honey())
        honey->BombHit();
    BallonExplodedEvent(*this);
    m_AreaTrigger->SetEnabled(true);
}

void TugInBalloon::OnAreaEnter(Collider& other, Ref<SceneObject>)
{
    if (!HasBurst())
        return;
    D::GameWarning("DEBUG : Collision happened");
    const auto shared = other.object->InParents<TugNTugCoopObject>();
    if (!shared)
        return;
    const bool isNew = m_PlayersInArea.CountOf(shared->object) == 0;
    m_PlayersInArea.Add(other, shared->object);
    if (!isNew)
        return;
    D::GameWarningFormat("DEBUG : Added player {0} to collisions.", shared->object->name);
    D::GameWarningFormat("DEBUG : m_PlayersInArea {0}", m_PlayersInArea.Owners().size());
}

void TugInBalloon::OnAreaExit(Collider& other, Ref<SceneObject>)
{
    if (const Ref<SceneObject> left = m_PlayersInArea.Remove(other); left && m_PlayersInArea.CountOf(left) == 0)
        LetGo(left);
}

void TugInBalloon::Hold(TugNTugCoopObject& shared) const
{
    constexpr float noticeable = .5f;
    const float away = glm::distance(shared.transform().Position(), transform().Position()) / m_AreaTrigger->radius;
    const float drag = m_DragInArea * m_DragOverDistance.Evaluate(std::min(1.f, away));
    if (std::abs(shared.Body()->drag - drag) > noticeable)
        shared.SpecialDrag(drag);
}

void TugInBalloon::LetGo(const Ref<SceneObject>& shared) const
{
    if (shared)
        shared->Get<TugNTugCoopObject>()->ResetDrag();
}

void TugInBalloon::LookAtUs() const
{
    if (const Ref<Camera> camera = Camera::Main())
        m_Visuals->transform().SetRotation(LookRotation(GetZeroYNormalizedVector(-camera->transform().Forward())));
}

void TugInBalloon::OnFrame()
{
    if (!HasBurst())
        return LookAtUs();
    if (m_DestroyingProcess)
        return;
    for (const Ref<SceneObject>& gone : m_PlayersInArea.RemoveMissing())
        if (m_PlayersInArea.CountOf(gone) == 0)
            LetGo(gone);
    m_AreaLifeTime -= Time::delta * (m_PlayersInArea.IsEmpty() ? 1 : m_PlayerLifeDecayMultiplier);
    for (const Ref<SceneObject>& shared : m_PlayersInArea.Owners())
        Hold(*shared->Get<TugNTugCoopObject>());
    if (m_AreaLifeTime <= 0 && !m_NeverDestroy)
        Remove();
}

void TugInBalloon::Remove()
{
    m_DestroyingProcess = true;
    for (const Ref<SceneObject>& shared : m_PlayersInArea.Owners())
        LetGo(shared);
    const auto honey = Honey();
    Destroy(object, honey ? honey->BombClean() : 0);
}

void TugInBalloon::OnDestroy()
{
    if (!m_DestroyingProcess)
        for (const Ref<SceneObject>& shared : m_PlayersInArea.Owners())
            LetGo(shared);
    TugInForceMovingObject::OnDestroy();
}

// Trigger zones

void TugBalloonCondition::OnTriggerEnter(Collider& other)
{
    const auto hive = other.object->Get<TugInBalloon>();
    if (!hive)
        return;
    SetConditionFulfilled(true, hive->object);
    hive->Arm();
}

void TugBalloonCondition::OnTriggerExit(Collider& other)
{
    if (other.object->Get<TugInBalloon>())
        SetConditionUnfulfilled(other.object);
}

void TugInBombExploder::OnTriggerEnter(Collider& other)
{
    const auto hive = other.object->Get<TugInBalloon>();
    if (!hive || (!filterObjects.empty() && !Contains(filterObjects, hive->object)))
        return;
    const auto below = object->InChildren<TugNTugCoopObject>();
    if (const auto shared = below ? below : object->InParents<TugNTugCoopObject>()) {
        tugInSceneContext->SpecificGameState()->GoalNotify(shared->Team, hive->object);
        for (const Ref<TugNTugPlayer>& player : shared->Players())
            if (!player->IsFrozen())
                player->SetAnimationTrigger("GotBeehive");
    } else if (m_TeamToScore != EPlayerTeam::None)
        tugInSceneContext->SpecificGameState()->GoalNotify(m_TeamToScore, hive->object);
    hive->Explode();
}
