#include "PainterBucket.h"
#include "engine/physics/Physics.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/ui/shared/PlayerColored.h"

REGISTER(PainterBucket)
REGISTER(PainterParticleCollision)

void PainterBucket::OnCreate()
{
    BRGameObject::OnCreate();
    BREvents::AddListener(this, &PainterBucket::StopSpilling);
    SetFullness(1);
}

void PainterBucket::OnDestroy()
{
    BRGameObject::OnDestroy();
    m_BucketSpillSound.StopAndRelease();
}

void PainterBucket::SetSplashPaint(Ref<PlayerData> player, const PaintBrush& brush)
{
    m_WasTaken = true;
    m_UnclaimedPaint->SetActive(false);
    SetFullness(m_Fullness);
    if (!m_BucketSpillSound)
        m_BucketSpillSound = AudioHelper::PlayAudio(AudioList::Sounds::PAINTER_BUCKET_PICKUP);
    RididiParticleSystem::SetColorsOf(*object, brush.m_Color);
    ApplyPlayerColors(player, *object);
    m_PaintSplashPS->object->Get<PainterParticleCollision>()->SetBrush(brush);
}

void PainterBucket::TurnOffParticleEmission(bool turnOff)
{
    for (const Ref<ParticleSystem>& system : object->AllInChildren<ParticleSystem>())
        system->emits = !turnOff;
}

void PainterBucket::SetFullness(float scale)
{
    m_Fullness = scale;
    m_Visuals->SetLocalScale(Vector3(m_WasTaken ? scale : m_UnclaimedScale * scale));
}

// Drops

void PainterParticleCollision::SetBrush(const PaintBrush& brush)
{
    static_cast<PaintBrush&>(*this) = brush;
    m_BrushSizeMin *= m_DropSize;
    m_BrushSizeMax *= m_DropSize;
}

void PainterParticleCollision::OnParticleHits(SceneObject&, std::span<const ParticleHit> hits)
{
    constexpr float before = .1f; // metres: the drop may lie a little above or below the ground
    for (const ParticleHit& drop : hits) {
        RayHit hit;
        if (!Physics::CastRay(drop.point + drop.normal * before, -drop.normal, hit, 2 * before, LayerMask::Of({"GameplayGround"})))
            continue;
        if (const auto surface = hit.collider->object->Get<PaintReceiver>())
            Stamp(*surface, hit.textureCoordinate);
    }
}
