// The television's interface for individual players: their widgets in the level and their aim arrows.
#include "engine/data/Resources.h"
#include "game/foundation/CustomEases.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/shared/Followers.h"
#include "game/ui/shared/PlayerColored.h"
#include "UIServerGeneric.h"

REGISTER(UIAimArrowControl)

using DisplayMode = PlayerAvatarWidget::DisplayMode;

// Widgets

Ref<PlayerAvatarWidget> UIServerGeneric::CreateAvatarWidget(Ref<PlayerData> player, DisplayMode mode, Ref<Transform> parent)
{
    const auto widget = Instantiate(m_PlayerAvatarWidgetPrefab->object, parent)->Get<PlayerAvatarWidget>();
    widget->transform().SetLocalPosition(Vector3(0));
    widget->SetPlayer(player);
    widget->SetMode(mode);
    return widget;
}

UIServerGeneric::Widgets UIServerGeneric::CharacterWidgets() const
{
    Widgets widgets;
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players())
        widgets.push_back(player->AvatarWidget);
    return widgets;
}

void UIServerGeneric::ShowAvatars(bool show, bool autoHide, bool useAnimation)
{
    if (show)
        StartRoutine(ShowAvatarsCR(autoHide));
    else if (useAnimation)
        AvatarAnimate(CharacterWidgets(), m_ScoreTable->AvatarWidgets());
    else
        for (const Ref<PlayerAvatarWidget>& widget : CharacterWidgets())
            widget->transform().SetLocalScale(Vector3(0));
}

static void ShowFace(PlayerAvatarWidget& widget, DisplayMode mode)
{
    widget.ShowName = false;
    widget.SetShowPhoto(true);
    widget.SetMode(mode);
    widget.AnimalMode = PlayerAvatarWidget::AnimalDisplayMode::Hidden;
    widget.object->SetActive(true);
}

Routine UIServerGeneric::ShowAvatarsCR(bool autoHide)
{
    const Widgets inTable = m_ScoreTable->AvatarWidgets(), inLevel = CharacterWidgets();
    for (const Ref<PlayerAvatarWidget>& widget : inLevel)
        ShowFace(*widget, DisplayMode::None);
    co_await AvatarAnimate(inTable, inLevel);
    if (!autoHide)
        co_return;
    co_await Seconds(AvatarWidget_AnimBetweenTime);
    co_await AvatarAnimate(inLevel, inTable);
}

static Tween Grow(PlayerAvatarWidget& widget)
{
    return ScaleTo(widget.transform(), widget.WidgetScale(), UIServerGeneric::AvatarWidget_AnimInTime).SetEase(OutBouncy025);
}

// Replaces the widgets one after the other. Returns the animation of the last one.
Tween UIServerGeneric::AvatarAnimate(const Widgets& hide, const Widgets& show)
{
    constexpr double lead = .025; // seconds from the start of hiding to the start of showing
    Sequence last;
    for (size_t i = 0; i < hide.size(); ++i) {
        const float start = static_cast<float>(i) * AvatarWidget_AnimPreTime;
        last = Sequence(hide[i]);
        last.Wait(start).Append(ScaleTo(hide[i]->transform(), 0, AvatarWidget_AnimOutTime).SetEase(OutBouncy025));
        if (i < show.size())
            last.Insert(start + lead, Grow(*show[i]));
        last.SetClock(Clock::Game);
    }
    return last;
}

Routine UIServerGeneric::ShowAvatarForCelebration(Ref<ServerPlayer> player, DisplayMode mode)
{
    constexpr std::array<float, 4> aside{-90, -33, 33, 90}; // pixels from the character, so that the row is evenly spaced
    constexpr float above = 658, beforeMedal = .25f;        // pixels, seconds
    const size_t place = static_cast<size_t>(player->PlayerID);
    const Ref<PlayerAvatarWidget> widget = player->AvatarWidget;
    widget->object->Get<UIFollower>()->Offset = {place < aside.size() ? aside[place] : 0, above};
    ShowFace(*widget, mode);
    Grow(*widget).SetClock(Clock::Game);
    co_await Seconds(beforeMedal);
    widget->ShowAvatarMedal(player->playerData->PositionInLastSession);
}

Ref<UIMedalWidget> UIServerGeneric::CreateMedalWidget(const Transform& where, Vector2 offset)
{
    const Ref<UIMedalWidget> medal = InstantiateUIPrefab(m_MedalWidgetPrefab, *m_NecessaryGamePlayCanvas); // flying points pass behind it
    if (!medal)
        return {};
    const Ref<UIFollower> follower = medal->object->Add<UIFollower>();
    follower->GameObjectToFollow = where.object;
    follower->RunOnUpdate = true;
    follower->Offset = offset;
    return medal;
}

// Aim arrows

void UIServerGeneric::CreateAimArrow(ServerPlayer& player, const Transform& direction, Vector3 worldOffset, const Transform& rotation)
{
    const Ref<SceneObject> arrow = Instantiate(m_AimArrowPrefab, m_AimArrowContainer);
    arrow->InChildren<PlayerColoredImage>(true)->SetPlayer(player.playerData);
    const Ref<UIFollower> follower = arrow->Add<UIFollower>();
    follower->GameObjectToFollow = direction.object;
    follower->RunOnUpdate = true;
    follower->FollowRotation = true;
    follower->RotationObjectToFollow = rotation.object;
    follower->WorldOffset = worldOffset;
    m_AimArrows.push_back(arrow);
    ShowAimArrow(player.PlayerID, false);
}

void UIServerGeneric::ShowAimArrow(int playerID, bool show)
{
    if (m_AimArrows.empty())
        return;
    const Ref<SceneObject> arrow = m_AimArrows.at(static_cast<size_t>(playerID));
    if (!show)
        arrow->InChildren<Animator>(true)->SetTrigger("Reset");
    arrow->SetActive(show);
    arrow->Get<UIFollower>()->RotationObjectToFollow->SetActive(show); // this object is the trail from the ape to the arrow
}

float UIServerGeneric::GetFillRatioForPlayer(int playerID) const
{
    return m_AimArrows.at(static_cast<size_t>(playerID))->InChildren<UIAimArrowControl>(true)->FillImage->fill;
}

void UIServerGeneric::StartFillAnimationForAimArrow(int playerID, float duration)
{
    const Ref<Animator> gauge = m_AimArrows.at(static_cast<size_t>(playerID))->InChildren<Animator>(true);
    gauge->SetTrigger("Fill");
    gauge->speed = 1 / duration;
}

void UIServerGeneric::HideAllAimArrow()
{
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players())
        ShowAimArrow(player->PlayerID, false);
}
