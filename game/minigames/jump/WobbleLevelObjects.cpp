#include "WobbleLevelObjects.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "WobbleJumpRules.h"

REGISTER(WobbleBouncingBongo)
REGISTER(WobbleBreakableGround)

// The drum

void WobbleBouncingBongo::GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint)
{
    const Vector3 push = Directed(force);
    const Ref<WobbleJumpPlayer> jumper = Ref(&player).As<WobbleJumpPlayer>();
    if (jumper && jumper->Wobbler()->IsOnTheGround()) // the ape sways on the ground beside the drum
        jumper->Jump(push, false);
    else
        player.MovableRoot()->AddForce(push, ForceMode::Impulse);
    GlowingBouncingBongo::GiveForce(force, player, hitPoint);
}

// Ground that breaks

void WobbleBreakableGround::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
}

void WobbleBreakableGround::BreakObject()
{
    sceneContext->PlayerManager()->ForEach<WobbleJumpPlayer>([this](WobbleJumpPlayer& player) { DetachPlayer(player); });
    GroundCollider->SetEnabled(false);
    if (!m_DestroyObjectOnPlayerCollision)
        return;
    const Vector3 place = m_RootObject->transform().Position(), toCamera = ParticleHelper::ToCamera(place);
    ParticleHelper::PlayParticleSystem(m_ParticleOnDestroy, place + toCamera, toCamera);
    AudioHelper::PlayAudio(m_SfxOnDestroy);
    Destroy(m_RootObject);
}

void WobbleBreakableGround::DetachPlayer(WobbleJumpPlayer& player) const
{
    constexpr float hop = 50; // newton seconds
    if (player.Wobbler()->Surface() != GroundCollider->object)
        return;
    D::GameWarningFormat("DEBUG : Found wobbler currently attached : ({0}) with hinge active=True", player.playerData->PlayerName());
    player.Jump(Up * hop, true);
}
