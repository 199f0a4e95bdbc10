#include "ButtonHints.h"
#include "engine/animation/Tween.h"
#include "engine/render/Camera.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/level/GameStateBase.h"
#include "game/ui/host/PlayerAvatarWidget.h"
#include "game/ui/host/UIServerGeneric.h"
#include "game/ui/shared/Followers.h"
#include "ServerPlayerManager.h"

REGISTER(ButtonHints)

void ButtonHints::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &ButtonHints::OnButtonDown);
}

bool ButtonHints::MustHold() const { return !sceneContext->Config()->Minigame().TapButton; }

void ButtonHints::OnButtonDown(const GubboButtonDownMessageEvent& event)
{
    if (!sceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY)) // before that, the buttons do nothing
        return;
    m_Pressed[event.PlayerGuid] = Time::game;
    if (!MustHold())
        m_HaveUnderstood.insert(event.PlayerGuid);
    else if (const Ref<PlayerAvatarWidget> face = m_Faces[event.PlayerGuid]) { // draws the player's attention to the sign again
        face->transform().SetLocalScale(Vector3(size * 1.4f));
        ScaleTo(face->transform(), size, .3f);
    }
}

void ButtonHints::WatchHolding(const ServerPlayer& player)
{
    constexpr float tap = .25f; // seconds; a longer press shows that the player has understood HOLD
    const auto pressed = m_Pressed.find(player.Guid());
    if (player.IsButtonPressed() && player.playerData->IsCurrentlyHuman() && pressed != m_Pressed.end() &&
        Time::game > pressed->second + tap)
        m_HaveUnderstood.insert(player.Guid());
}

// False for a player beyond the left or right edge of the screen, as in some greetings: its sign must not stick to that edge. If the feet
// are below the screen, the sign stays at the lower edge.
static bool IsBetweenSides(Vector3 place)
{
    const Ref<Camera> camera = Camera::Main();
    const float across = camera ? camera->WorldToViewport(place).x : 0;
    return across > 0 && across < 1;
}

void ButtonHints::OnFrame()
{
    const Ref<GameStateBase> game = sceneContext->GameState();
    const bool isOn = game->CurrentState() && game->CanFinishRound() && !game->IsTimeUp();
    const bool isInPlay = game->IsInState(GameStateBase::GAMEPLAY); // before that, everybody sees a sign, to find their ape
    for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players()) {
        WatchHolding(*player);
        // False while a ball with a face is drawn instead of the ape: a sign at its feet would cover the face.
        const bool isSeen = player->object->IsActive() && player->AvatarView->RenderersEnabled();
        const bool isAsked = isOn && isSeen && player->playerData->IsCurrentlyHuman() && !HasUnderstood(player->Guid()) &&
                             (!isInPlay || player->IsAskedToPress());
        Ref<PlayerAvatarWidget>& face = m_Faces[player->Guid()]; // not the ape's own widget, which games may show
        if (isAsked && !face && player->AvatarWidget)
            face = FaceAbove(*player);
        if (!face)
            continue;
        face->object->SetActive(isAsked);
        if (!isAsked)
            continue;
        constexpr float skull = .5f; // metres from the head bone to the top, for an ape of size 1
        const Ref<UIFollower> follower = face->object->Get<UIFollower>();
        const float scale = follower->GameObjectToFollow->transform().WorldScale().y * player->AvatarView->HeadSize;
        const float above = m_AtFeet ? 0 : skull * scale;
        follower->WorldOffset = player->AvatarView->DrawOffset + Up * above; // relative to where the ape is drawn
        follower->ClampToScreenEdge = m_AtFeet && IsBetweenSides(follower->GameObjectToFollow->transform().Position());
    }
}

Ref<PlayerAvatarWidget> ButtonHints::FaceAbove(const ServerPlayer& player) const
{
    constexpr float aboveSkull = 95; // pixels from the sign's centre to its lower end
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
    widget->transform().SetSiblingIndex(0); // drawn behind messages to all players
    if (const Ref<UIPracticeSign> practice = interface->PracticeUISign())
        practice->transform().SetSiblingIndex(0); // drawn behind the faces, as it may be where a player's feet are
    return widget;
}
