#include "WhoseItIs.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameStateBase.h"
#include "game/ui/host/PlayerAvatarWidget.h"
#include "game/ui/host/UIServerGeneric.h"
#include "game/ui/shared/Followers.h"
#include "ServerPlayerManager.h"

REGISTER(WhoseItIs)

void WhoseItIs::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &WhoseItIs::OnButtonDown);
}

void WhoseItIs::OnButtonDown(const GubboButtonDownMessageEvent& event)
{
    if (sceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY)) // before, nobody's button does anything
        m_HavePressed.insert(event.PlayerGuid);
}

void WhoseItIs::OnFrame()
{
    const Ref<GameStateBase> game = sceneContext->GameState();
    const bool isOn = game->CurrentState() && game->CanFinishRound();
    for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players()) {
        const bool isAsked =
            isOn && player->object->IsActive() && player->playerData->IsCurrentlyHuman() && !m_HavePressed.contains(player->Guid());
        Ref<PlayerAvatarWidget>& face = m_Faces[player->Guid()]; // not the ape's own: games may show that
        if (isAsked && !face && player->AvatarWidget)
            face = FaceAbove(*player);
        if (face)
            face->object->SetActive(isAsked);
    }
}

Ref<PlayerAvatarWidget> WhoseItIs::FaceAbove(const ServerPlayer& player) const
{
    constexpr float aboveHead = 160, size = .5f; // pixels
    const Ref<UIServerGeneric> interface = sceneContext->ServerUI();
    const Ref<PlayerAvatarWidget> widget =
        interface->CreateAvatarWidget(player.playerData, PlayerAvatarWidget::DisplayMode::None, &interface->ScreenUICanvas()->transform());
    const Ref<UIFollower> follower = widget->object->Add<UIFollower>();
    follower->RunOnUpdate = true;
    follower->GameObjectToFollow = player.Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD);
    follower->Offset = {0, aboveHead};
    widget->SetWidgetScale(size);
    widget->ShowWord(sceneContext->Config()->Minigame().TapButton ? "CLIENT_CONTROLS_TAP" : "CLIENT_CONTROLS_HOLD");
    widget->transform().SetSiblingIndex(0); // below what is told to all
    return widget;
}
