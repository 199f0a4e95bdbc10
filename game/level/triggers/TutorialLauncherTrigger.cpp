#include "TutorialLauncherTrigger.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(TutorialLauncherTrigger)

void TutorialLauncherTrigger::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
}

// missing: TugNTugCoopObject: with it come all players on it, and then its parent is switched off
void TutorialLauncherTrigger::OnTriggerEnter(Collider& other)
{
    if (!m_TriggerMask.Has(other.object->layer))
        return;
    if (const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>())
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
