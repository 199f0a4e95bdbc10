#include "WhoseItIs.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/GameStateBase.h"
#include "game/ui/host/PlayerAvatarWidget.h"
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
        if (!player->AvatarWidget)
            continue;
        const bool isAsked =
            isOn && player->object->IsActive() && player->playerData->IsCurrentlyHuman() && !m_HavePressed.contains(player->Guid());
        if (isAsked && !player->AvatarWidget->object->OwnActive())
            ShowAbove(*player);
        player->AvatarWidget->object->SetActive(isAsked);
    }
}

void WhoseItIs::ShowAbove(const ServerPlayer& player)
{
    constexpr float aboveHead = 160, size = .5f; // pixels
    PlayerAvatarWidget& widget = *player.AvatarWidget;
    const Ref<UIFollower> follower = widget.object->Get<UIFollower>();
    follower->GameObjectToFollow = player.Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD);
    follower->Offset = {0, aboveHead};
    widget.SetMode(PlayerAvatarWidget::DisplayMode::None);
    widget.SetShowPhoto(true);
    widget.SetWidgetScale(size);
    widget.ShowWord(player.sceneContext->Config()->Minigame().TapButton ? "CLIENT_CONTROLS_TAP" : "CLIENT_CONTROLS_HOLD");
    widget.transform().SetSiblingIndex(0); // below what is told to all
}
