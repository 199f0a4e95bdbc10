#include "FreezeRay.h"
#include "engine/physics/Physics.h"
#include "game/audio/SoundComponents.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(FreezeRay, Toggle, ResetAnimationsTrigger, StopAudio)

void FreezeRay::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
    BREvents::AddListener(this, &FreezeRay::OnEnterResult);
    BREvents::AddListener(this, &FreezeRay::OnRoundResults);
}

void FreezeRay::OnFirstFrame()
{
    if (const Ref<GameStateBase> state = sceneContext ? sceneContext->GameState() : nullptr)
        state->StateChangedEvent.Add(this, &FreezeRay::OnStateChanged);
    if (m_EnableOnStart)
        Toggle(true);
}

void FreezeRay::OnFrame()
{
    if (!RayEnabled || !m_Linerenderer->object->OwnActive()) {
        SwitchOff();
        return;
    }
    UpdateRay();
    if (!m_ActiveSFXHandle && !m_HasEnteredResultScreen && m_SfxWhenActive != AudioList::Sounds::NONE)
        m_ActiveSFXHandle = AudioHelper::PlayAudio(m_SfxWhenActive);
}

void FreezeRay::OnDisable() { SwitchOff(); }

void FreezeRay::SwitchOff()
{
    m_ActiveSFXHandle = AudioClipHandle::ReleaseHandle(m_ActiveSFXHandle);
    if (m_ActiveContactParticle)
        ParticleHelper::StopParticleSystem(m_ActiveContactParticle, true);
    m_ActiveContactParticle = nullptr;
}

void FreezeRay::UpdateRay()
{
    const Vector3 from = m_RayStart->Position(), to = m_RayEnd->Position();
    RayHit hit;
    const bool isStopped = Physics::CastLine(from, to, hit, LayerMask{m_GroundLayerMask.bits | m_PlayerLayerMask.bits});
    m_Linerenderer->positions = {from, isStopped ? hit.point : to};
    if (!isStopped)
        return;
    MarkContact(hit.point, hit.normal);
    if (AffectPlayers && m_PlayerLayerMask.Has(hit.collider->object->layer))
        HitPlayer(*hit.collider);
}

void FreezeRay::MarkContact(Vector3 point, Vector3 normal)
{
    if (m_ActiveContactParticle) {
        m_ActiveContactParticle->transform().SetPosition(point);
        m_ActiveContactParticle->transform().SetRotation(FromToRotation(Up, normal));
    } else if (m_ContactParticle != ParticleList::ParticleSystems::NONE)
        m_ActiveContactParticle = ParticleHelper::PlayParticleSystem(m_ContactParticle, point, normal, -1, true);
}

void FreezeRay::HitPlayer(const Collider& hit)
{
    const Ref<ServerPlayer> player = hit.object->InParents<ServerPlayer>();
    if (!player)
        return;
    PlayerHitByRayEvent(*player);
    player->HitByFreezeRay();
    if (m_DisableOnPlayerHit)
        AffectPlayers = false;
}

void FreezeRay::Toggle(bool show)
{
    if (show)
        UpdateRay();
    m_Linerenderer->SetEnabled(show);
}

void FreezeRay::ResetAnimationsTrigger(const std::string& name)
{
    if (m_Animator)
        m_Animator->ResetTrigger(name);
}

void FreezeRay::StopAudio()
{
    if (!m_ActiveSFXHandle || !m_ShouldOnlyPlayInGameplay)
        return;
    m_HasEnteredResultScreen = true;
    m_ActiveSFXHandle = AudioClipHandle::ReleaseHandle(m_ActiveSFXHandle);
}

void FreezeRay::OnStateChanged(FSMState*)
{
    if (!sceneContext->GameState()->IsInState(GameStateBase::GAME_RESULT))
        return;
    RayEnabled = false;
    m_Linerenderer->object->SetActive(false);
    if (!m_Animator)
        return;
    m_Animator->SetEnabled(false);
    if (const Ref<AudioAnimationPlayer> sounds = m_Animator->object->Get<AudioAnimationPlayer>())
        sounds->StopAllSfx();
}
