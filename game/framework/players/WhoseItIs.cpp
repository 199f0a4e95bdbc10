#include "WhoseItIs.h"
#include "engine/animation/Tween.h"
#include "engine/render/Camera.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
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

bool WhoseItIs::MustHold() const { return !sceneContext->Config()->Minigame().TapButton; }

void WhoseItIs::OnButtonDown(const GubboButtonDownMessageEvent& event)
{
    if (!sceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY)) // before, nobody's button does anything
        return;
    m_Pressed[event.PlayerGuid] = Time::game;
    if (!MustHold())
        m_HaveUnderstood.insert(event.PlayerGuid);
    else if (const Ref<PlayerAvatarWidget> face = m_Faces[event.PlayerGuid]) { // whoever taps looks up to it again
        face->transform().SetLocalScale(Vector3(size * 1.4f));
        ScaleTo(face->transform(), size, .3f);
    }
}

void WhoseItIs::WatchHolding(const ServerPlayer& player)
{
    constexpr float tap = .25f; // seconds; who holds longer has understood
    const auto pressed = m_Pressed.find(player.Guid());
    if (player.IsButtonPressed() && player.playerData->IsCurrentlyHuman() && pressed != m_Pressed.end() &&
        Time::game > pressed->second + tap)
        m_HaveUnderstood.insert(player.Guid());
}

// Feet may stand below the picture. Whoever is beside it, as in some greetings, has no sign at its edge.
static bool IsBetweenSides(Vector3 place)
{
    const Ref<Camera> camera = Camera::Main();
    const float across = camera ? camera->WorldToViewport(place).x : 0;
    return across > 0 && across < 1;
}

void WhoseItIs::OnFrame()
{
    const Ref<GameStateBase> game = sceneContext->GameState();
    const bool isOn = game->CurrentState() && game->CanFinishRound() && !game->IsTimeUp();
    const bool isInPlay = game->IsInState(GameStateBase::GAMEPLAY); // before, everybody looks for their ape
    for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players()) {
        WatchHolding(*player);
        const bool isSeen = player->object->IsActive() && player->AvatarView->RenderersEnabled(); // not as a ball: its face is low
        const bool isAsked = isOn && isSeen && player->playerData->IsCurrentlyHuman() && !HasUnderstood(player->Guid()) &&
                             (!isInPlay || player->IsAskedToPress());
        Ref<PlayerAvatarWidget>& face = m_Faces[player->Guid()]; // not the ape's own: games may show that
        if (isAsked && !face && player->AvatarWidget)
            face = FaceAbove(*player);
        if (!face)
            continue;
        face->object->SetActive(isAsked);
        if (!isAsked)
            continue;
        constexpr float skull = .5f; // metres above its bone, of an ape of size 1
        const Ref<UIFollower> follower = face->object->Get<UIFollower>();
        const float scale = follower->GameObjectToFollow->transform().WorldScale().y * player->AvatarView->HeadSize;
        const float above = m_AtFeet ? 0 : skull * scale;
        follower->WorldOffset = player->AvatarView->Aside + Up * above; // of the ape as it is seen
        follower->ClampToScreenEdge = m_AtFeet && IsBetweenSides(follower->GameObjectToFollow->transform().Position());
    }
}

Ref<PlayerAvatarWidget> WhoseItIs::FaceAbove(const ServerPlayer& player) const
{
    constexpr float aboveSkull = 95; // pixels: the sign reaches so far below its middle
    const Ref<UIServerGeneric> interface = sceneContext->ServerUI();
    const Ref<PlayerAvatarWidget> widget =
        interface->CreateAvatarWidget(player.playerData, PlayerAvatarWidget::DisplayMode::None, &interface->ScreenUICanvas()->transform());
    const Ref<UIFollower> follower = widget->object->Add<UIFollower>();
    follower->RunOnUpdate = true;
    follower->GameObjectToFollow =
        m_AtFeet ? player.Puppet->Root()->object : player.Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD);
    follower->Offset = {0, m_AtFeet ? 0 : aboveSkull};
    widget->SetWidgetScale(size);
    widget->ShowWord(MustHold() ? "CLIENT_CONTROLS_HOLD" : "CLIENT_CONTROLS_TAP");
    widget->transform().SetSiblingIndex(0); // below what is told to all
    if (const Ref<UIPracticeSign> practice = interface->PracticeUISign())
        practice->transform().SetSiblingIndex(0); // it stands where somebody's feet may be
    return widget;
}
