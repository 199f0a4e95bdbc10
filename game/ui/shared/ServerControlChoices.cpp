// What the menu's items do after they have been held long enough.
#include "game/foundation/D.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/GamePackMessage.h"
#include "game/session/TarvoxenSettings.h"
#include "MenuEvents.h"
#include "ServerControlUI.h"
#include <charconv>

template<class Event>
void ServerControlUI::HideAndRaise(const Event& event)
{
    SetVisible(false);
    BREvents::Raise(event);
}

void ServerControlUI::OnButtonPressed(const std::string& itemId, const std::string& playerGuid, bool instant)
{
    using Self = ServerControlUI;
    struct Item {
        std::string_view name; // a name that ends in "_" is a prefix: the rest of the item's name is passed to `act`
        void (*act)(Self& menu, const std::string& rest, const std::string& playerGuid);
    };
    static constexpr Item items[] = {
        {"CancelOpen_", [](Self& menu, auto& panel, auto&) { BREvents::Raise(WrapClearQueuedGameEvent()), menu.ShowPanel(panel); }},
        {"Open_", [](Self& menu, auto& panel, auto&) { menu.ShowPanel(panel); }},
        {"Add_", [](Self& menu, auto& gameKey, auto&) { menu.AddCustomGame(gameKey); }},
        {"Remove_", [](Self& menu, auto& gameId, auto&) { menu.RemoveCustomGame(gameId); }},
        {"Party", [](Self& menu, auto&, auto&) { menu.HideAndRaise(StartBoardGameEvent()); }},
        {"Blitz", [](Self& menu, auto&, auto&) { menu.HideAndRaise(GubboRandomGamePackSelectedEvent()); }},
        {"Survival_", [](Self& menu, auto& strength, auto& player) { menu.StartSurvival(strength, player); }},
        {"CelebrationContinue", [](Self& menu, auto&, auto&) { menu.HideAndRaise(CelebrationContinueEvent()); }},
        {"SessionSlideContinue", [](Self& menu, auto&, auto&) { menu.HideAndRaise(AfterSessionSlideContinueEvent()); }},
        {"StartPractice", [](Self& menu, auto&, auto&) { menu.StartGame(true); }},
        {"StartGame", [](Self& menu, auto&, auto&) { menu.StartGame(false); }},
        {"TryAgain", [](Self& menu, auto&, auto&) { menu.HideAndRaise(RemoteUIButtonPressed("TryAgain")); }},
        {"Exit", [](Self& menu, auto&, auto&) { menu.HideAndRaise(RemoteUIButtonPressed("Exit")); }},
        {"PlayCustomGame", [](Self& menu, auto&, auto&) { menu.StartCustomGames(); }},
        {"StartPack_", [](Self& menu, auto& pack, auto&) { menu.StartPack(pack); }},
    };

    D::CoreLogFormat("OnButtonPressed - itemId: [{0}] instant = [{1}]", itemId, instant);
    if (playerGuid == ControlUI::CONTROLLER_GUID)
        RestoreQZ5PressedNavigation();
    for (const Item& item : items)
        if (item.name.ends_with('_') ? itemId.starts_with(item.name) : itemId == item.name)
            return item.act(*this, itemId.substr(item.name.size()), playerGuid);
}

void ServerControlUI::StartSurvival(const std::string& strength, const std::string& playerGuid)
{
    uint8_t number = 0;
    const auto [end, error] = std::from_chars(strength.data(), strength.data() + strength.size(), number);
    if (error != std::errc() || end != strength.data() + strength.size())
        return;
    StartSurvivalModeEvent event;
    event.PlayerGuid = playerGuid;
    event.Difficulty = static_cast<EDifficultyMode>(number);
    HideAndRaise(event);
}

void ServerControlUI::StartGame(bool isPractice)
{
    SetVisible(false);
    MyNetworkManager::Instance()->StartGame(isPractice);
}

void ServerControlUI::StartCustomGames()
{
    StartCustomGameModeEvent event;
    event.GamesArray = m_SelectedCustomGames.Keys();
    if (event.GamesArray.empty())
        return;
    D::CoreWarningFormat("DEBUG : Loading Custom game pack GameCount=[{0}]", event.GamesArray.size());
    HideAndRaise(event);
    ClearCustomGames();
}

void ServerControlUI::StartPack(const std::string& name)
{
    for (const Ref<GamePack>& pack : TarvoxenSettings::FlowConfig()->IncludedGamePacks)
        if (pack->name.substr(pack->name.rfind('/') + 1) == name) {
            GubboGamePackSelectedEvent event;
            event.Message = Shared<GamePackMessage>::Make();
            event.Message->GamePack = pack;
            return HideAndRaise(event);
        }
}
