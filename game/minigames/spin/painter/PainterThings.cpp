#include "PainterThings.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/ui/shared/PlayerColored.h"
#include "PainterBucket.h"
#include "PainterPlayer.h"

REGISTER(PaintBomb2)
REGISTER(PainterBucketPillar)
REGISTER(PillarInitializator)
REGISTER(PainterButton)
REGISTER(IntroBucket)

// Bombs

// Makes the bomb whole again, also if it was disabled while it burst.
void PaintBomb2::OnEnable()
{
    m_HasBurst = false;
    m_Balloon->SetActive(true);
    m_Explosion->SetActive(false);
    Brush()->SetEnabled(false);
}

void PaintBomb2::OnTriggerEnter(Collider& other)
{
    if (const auto player = other.object->InParents<PainterPlayer>(); player && !std::exchange(m_HasBurst, true))
        BombHit(*player);
}

void PaintBomb2::BombHit(PainterPlayer& player)
{
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BALLONPOP);
    AudioHelper::PlayAudio(AudioList::Sounds::PAINTER_SPLASH);
    player.PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_WINNING);
    player.HitByBaloon();
    player.sceneContext->CameraController()->ShakeSmall();
    m_Balloon->SetActive(false);

    ApplyPlayerColors(player.playerData, *m_Explosion, true);
    RididiParticleSystem::SetColorsOf(*m_Explosion, player.Brush().m_Color);
    PaintBrush brush = player.Brush();
    const PainterRules::PaintingSettings& usual = player.PainterSceneContext->PainterRules()->PlayerPaintingSettingsDefault;
    brush.m_BrushSizeMin = usual.PlayerBrushSizeMin;
    brush.m_BrushSizeMax = usual.PlayerBrushSizeMax;
    for (const Ref<PainterParticleCollision>& drops : m_Explosion->AllInChildren<PainterParticleCollision>(true))
        drops->SetBrush(brush);
    m_Explosion->SetActive(true);

    Brush()->m_Color = player.Brush().m_Color;
    StartRoutine(PaintBombCoroutine());
}

Routine PaintBomb2::PaintBombCoroutine()
{
    co_await SplashCR();
    Destroy(object);
}

// Pillars

void PainterBucketPillar::OnFrame()
{
    if (!m_IsDisappearing && Angle(transform().Up(), Up) >= dissapearAngle) {
        m_IsDisappearing = true;
        StartRoutine(Dissapear());
    }
}

void PainterBucketPillar::OnContactStart(const Contact& contact)
{
    if (contact.object->layer == Layer("GamePlayer"))
        AudioHelper::PlayAudio(AudioList::Sounds::PAINTER_PILLAR_HIT);
}

Routine PainterBucketPillar::Dissapear()
{
    AudioHelper::PlayAudio(AudioList::Sounds::PAINTER_PILLAR_CRASH);
    object->layer = Layer("GroundOnlyCollision");
    const Ref<Material> material = object->Get<Renderer>()->material();
    for (float passed = 0; passed < dissapearTime; co_await NextFrame()) {
        passed += Time::delta;
        material->color.a = 1 - passed / dissapearTime;
    }
    object->SetActive(false);
}

void PillarInitializator::OnCreate()
{
    m_Body = object->InParents<RigidBody>();
    m_Body->kinematic = true;
    BREvents::AddListener(this, &PillarInitializator::SetFree);
}

// Buttons

void PainterButton::OnEnable()
{
    m_PressedBy = {}; // the player who stood on it may have left while it was disabled
    Show(false);
}

void PainterButton::Show(bool pressed)
{
    // The capsule is larger than the box, so that the button does not flutter when a player is at its edge.
    object->Get<CapsuleCollider>()->SetEnabled(pressed);
    object->Get<BoxCollider>()->SetEnabled(!pressed);
}

void PainterButton::Press(Collider& other)
{
    const auto player = other.object->InParents<ServerPlayer>();
    if (!player || m_PressedBy)
        return;
    m_PressedBy = player;
    m_ButtonAnimator->SetTrigger("Toggle");
    Show(true);
}

void PainterButton::OnTriggerExit(Collider& other)
{
    if (!m_PressedBy || other.object->InParents<ServerPlayer>() != m_PressedBy)
        return;
    m_PressedBy = {};
    m_ButtonAnimator->SetTrigger("Off");
    Show(false);
}

void IntroBucket::SetOwner(Ref<PlayerData> player) { ApplyPlayerColors(player, *object); }
