#include "BoardAnnouncements.h"
#include "BoardDiceController.h"
#include "BoardPlayer.h"
#include "BoardServerUI.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/Extensions.h"
#include "game/loc/BriLoc.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(BoardAnnouncements)

void BoardAnnouncements::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &BoardAnnouncements::TriggerAnnouncement);
    BREvents::AddListener(this, &BoardAnnouncements::HideAnnouncement);
}

void BoardAnnouncements::TriggerAnnouncement(const TriggerAnnouncementEvent& e)
{
    m_Current.Stop();
    if (m_ShowingSomeAnct)
        Hide();
    const AnnouncementSetup* setup = BoardSceneContext->BoardRules()->GetAnnouncementSetupByType(e.Type);
    m_ShowingSomeAnct = setup != nullptr;
    if (!setup)
        return D::GameWarning("The board's rules define no announcement for " + std::string(EnumValue(e.Type).Name()) +
                              ", so nothing is shown");
    m_Current = StartRoutine(ShowAnnouncement(e, *setup));
}

void BoardAnnouncements::Hide()
{
    BREvents::Raise(UIServerMessageWidget::HideHintEvent());
    if (const auto interface = BoardSceneContext->SpecificServerUI())
        interface->HideRandomizer();
}

Routine BoardAnnouncements::ShowAnnouncement(TriggerAnnouncementEvent e, AnnouncementSetup setup)
{
    if (setup.SFX != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(setup.SFX);
    const bool isReel = setup.DisplayType == EDisplayType::PLAYER_RANDOMIZER || setup.DisplayType == EDisplayType::GAME_RANDOMIZER;
    m_StaysUntilHidden = !isReel && setup.Duration < 0;
    const Ref<BoardServerUI> interface = BoardSceneContext->SpecificServerUI();
    switch (setup.DisplayType) {
    case EDisplayType::HINT_TEXT:
        ShowHint(e, setup.Text);
        break;
    case EDisplayType::PLAYER_RANDOMIZER:
        co_await interface->ShowRandomPlayerSelector(setup.Text, e.Player, e.BoxWithPlayers);
        break;
    case EDisplayType::GAME_RANDOMIZER:
        co_await interface->ShowRandomGameSelector(setup.Text, e.LevelName, e.Theme);
        break;
    case EDisplayType::GAME_DISPLAY:
        interface->StartRoutine(interface->ShowGameToPlay(setup.Text, e.LevelName, e.Theme));
        break;
    case EDisplayType::FLOATING_TEXT:
    case EDisplayType::FLOATING_BIG_TEXT:
        Float(e, setup);
    }
    if (m_StaysUntilHidden)
        co_return;
    if (!isReel)
        co_await Seconds(setup.Duration);
    Hide();
    m_ShowingSomeAnct = false;
}

Routine BoardAnnouncements::WaitForCompletion()
{
    constexpr float longest = 2; // seconds
    float waited = 0;
    while (m_ShowingSomeAnct && !(m_StaysUntilHidden && waited >= longest)) {
        co_await NextFrame();
        waited += Time::delta;
    }
}

// Hints

void BoardAnnouncements::ShowHint(const TriggerAnnouncementEvent& e, const std::string& key) const
{
    if (key.empty())
        return;
    const auto hint = Shared<HintSetup>::Make();
    hint->hintText = HintText(e, key);
    hint->hintPosition = HintSetup::HintPosition::BOTTOM_CENTER;
    hint->blurEnabled = false;
    UIServerMessageWidget::ShowHintEvent event;
    event.m_setup = hint;
    BREvents::Raise(event);
}

std::string BoardAnnouncements::HintText(const TriggerAnnouncementEvent& e, const std::string& key) const
{
    const size_t cut = key.find('/'); // "one hop/many hops"
    if (cut != key.npos)
        return e.TheDieValue == 1 ? BriLocalized(key.substr(0, cut)) : BriLocalized(key.substr(cut + 1), e.TheDieValue);
    if (e.TheDieValue > 1)
        return BriLocalized(key, e.TheDieValue);
    if (e.TheDieValue == 1 || !e.Player)
        return BriLocalized(key);
    const std::string name = HTMLColored(e.Player->avatarInfo->LocalizedPlayerName(), e.Player->avatarInfo->UIColor());
    const std::string die = HTMLColored("<sprite name=\"dice-5\">", BoardSceneContext->DiceController()->BodyColor());
    return BriLocalized(key, name, EThemeExtensions::GetLocalizedName(e.Theme), die);
}

void BoardAnnouncements::Float(const TriggerAnnouncementEvent& e, const AnnouncementSetup& setup) const
{
    const Ref<UIServerGeneric> interface = BoardSceneContext->ServerUI();
    if (!interface || !e.sender)
        return;
    const bool isBig = setup.DisplayType == EDisplayType::FLOATING_BIG_TEXT;
    interface->ShowFloatingAnnouncement(e.sender->transform(),
                                        {.type = isBig ? FloatingAnnouncementType::JustTextBig : FloatingAnnouncementType::JustText,
                                         .color = e.Player ? e.Player->avatarInfo->UISecondaryColor() : Color(),
                                         .text = setup.Text});
}
