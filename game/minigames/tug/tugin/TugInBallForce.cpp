#include "TugInBallForce.h"
#include "engine/physics/Physics.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/minigames/tug/TugNTugPlayer.h"
#include "game/minigames/tug/TugNTugWeight.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TugInBallForce)

void TugInBallForce::OnContactStart(const Contact& contact)
{
    constexpr float shove = 11; // metres a second
    const auto grip = contact.collider->object->InParents<TugNTugHandle>();
    const Ref<TugNTugPlayer> player = grip ? grip->Player() : nullptr;
    if (!player)
        return;
    player->SetAnimationTrigger("Hit");
    player->PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_BUSTED);
    if (const auto sway = player->object->Get<TugNTugSway>())
        sway->Stagger(shove);
    if (const auto interface = player->sceneContext->ServerUI())
        interface->ShowFloatingAnnouncement(player->MovableRoot()->transform(),
                                            {.type = FloatingAnnouncementType::JustText, .text = "GEN_HYPE_OUCH"});
}

// Until it has left the field: then another one comes.
void TugInBallForce::OnPhysicsStep()
{
    constexpr float end = 10; // metres from the middle
    TugNTugBallForce::OnPhysicsStep();
    if (std::abs(transform().Position().z) > end)
        Destroy(object);
}
