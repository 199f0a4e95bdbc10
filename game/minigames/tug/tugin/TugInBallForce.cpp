#include "TugInBallForce.h"
#include "engine/physics/Physics.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "game/minigames/tug/TugNTugWeight.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TugInBallForce)

void TugInBallForce::OnContactStart(const Contact& contact)
{
    constexpr float shove = 11;  // metres per second
    constexpr float again = .5f; // seconds until the next hit counts, because one hit touches pads, basket and apes
    const auto basket = contact.collider->object->InParents<TugNTugCoopObject>();
    if (!basket || Time::game < m_LastHit + again)
        return;
    m_LastHit = Time::game;
    for (const Ref<TugNTugPlayer>& player : basket->Players()) {
        player->SetAnimationTrigger("Hit");
        player->PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_BUSTED);
        if (const auto sway = player->object->Get<TugNTugSway>())
            sway->Stagger(shove);
    }
}

// Destroys the ball once it has left the field. Then another one appears.
void TugInBallForce::OnPhysicsStep()
{
    constexpr float end = 10; // metres from the middle
    TugNTugBallForce::OnPhysicsStep();
    if (std::abs(transform().Position().z) > end)
        Destroy(object);
}
