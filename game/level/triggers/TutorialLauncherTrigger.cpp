#include "TutorialLauncherTrigger.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/minigames/tug/TugNTugCoopObject.h"

REGISTER(TutorialLauncherTrigger)

void TutorialLauncherTrigger::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
}

// If a shared object enters, all players who hold it enter too.
void TutorialLauncherTrigger::OnTriggerEnter(Collider& other)
{
    if (!m_TriggerMask.Has(other.object->layer))
        return;
    const auto above = other.object->InParents<TugNTugCoopObject>();
    if (const auto shared = above ? above : other.object->InChildren<TugNTugCoopObject>()) {
        for (const Ref<ServerPlayer>& player : shared->object->AllInChildren<ServerPlayer>())
            Finish(*player);
        shared->Body()->object->SetActive(false);
    } else if (const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>())
        Finish(*player);
}

void TutorialLauncherTrigger::Finish(ServerPlayer& player)
{
    if (!m_CollidedPlayersGuids.insert(player.Guid()).second)
        return;
    D::GameLogFormat("Player [{0}] entered tutorial trigger", player.Guid());
    BREvents::Raise(TutorialFinishedEvent{.PlayerGuid = player.Guid(), .LevelName = m_LevelName});
    player.ChangeState(ServerPlayer::EState::DESPAWN);
}
