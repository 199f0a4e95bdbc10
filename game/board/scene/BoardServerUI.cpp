#include "BoardServerUI.h"
#include "engine/animation/Tween.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/loc/BriLoc.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(BoardUIGameIcon)
REGISTER(BoardServerUI)

using Sounds = AudioList::Sounds;

void BoardUIGameIcon::SetGameIcon(const std::string& levelName, ETheme theme)
{
    const Ref<ThemeAssetSettings> pictures = TarvoxenSettings::ThemeIconSettings();
    m_GameIcon->picture = EnabledGames::Instance()->GetGameByLevelName(levelName).GameIcon;
    m_ThemeBackIcon->picture = pictures->GetBackgroundIconForTheme(theme);
    m_ThemeFrontIcon->picture = pictures->GetDecalIconForTheme(theme);
}

void BoardServerUI::OnCreate()
{
    InLevel::OnCreate();
    m_Animator = object->Get<Animator>();
}

static std::string NameOf(const std::string& levelName, ETheme theme)
{
    return EnabledGames::Instance()->GetGameByLevelName(levelName).GetThemedName(theme);
}

static void SayNameOf(const std::string& levelName) { AudioHelper::PlayAudio("BOARD_HYPE_BOB_TITLE_" + levelName); }

Routine BoardServerUI::ShowGameToPlay(std::string header, std::string levelName, ETheme theme)
{
    m_AIcon->SetGameIcon(levelName, theme);
    m_AHeaderText->SetText(BriLocalized(header));
    m_ANameText->SetText(NameOf(levelName, theme));
    AudioHelper::PlayAudio(Sounds::BOARD_UI_APPEAR);
    m_Animator->SetTrigger("announcement_show");
    co_await Seconds(.1f);
    SayNameOf(levelName);
}

// Reels

static void DestroyChildren(Transform& row)
{
    for (const Ref<Transform>& one : GetChildren(row))
        Destroy(one->object);
}

void BoardServerUI::FillGames(const std::string& levelName, ETheme theme)
{
    constexpr size_t count = 35, chosen = 4;
    std::vector<MiniGame> pool = EnabledGames::Instance()->GetAllMiniGames(EXCLUDE_DISABLED | EXCLUDE_NON_A_GAME | EXCLUDE_TUTORIAL);
    if (pool.size() > 1)
        std::erase_if(pool, [&](const MiniGame& game) { return game.levelName == levelName; });
    Shuffle(pool);
    DestroyChildren(*m_RPGameIconsGridPanel);
    for (size_t i = 0; i < count; ++i) {
        const auto icon = Instantiate(m_GameIconPrefab->object, m_RPGameIconsGridPanel)->Get<BoardUIGameIcon>();
        icon->SetGameIcon(i == chosen || pool.empty() ? levelName : pool[i % pool.size()].levelName, theme);
    }
}

// The chosen player appears only once among the first faces. Otherwise the reel could stop between two faces of the same player.
static std::vector<Ref<ServerPlayer>> ReelOf(Ref<ServerPlayer> chosen, std::vector<Ref<ServerPlayer>> players)
{
    constexpr size_t count = 30, chosenPlace = 3, first = 10;
    std::vector<Ref<ServerPlayer>> others = players, reel;
    std::erase(others, chosen);
    while (reel.size() < count) {
        const auto& next = reel.size() < first && players.size() > 2 ? others : players;
        reel.insert(reel.end(), next.begin(), next.end());
    }
    reel.resize(count);
    reel[chosenPlace] = chosen;
    return reel;
}

void BoardServerUI::FillPlayers(Ref<ServerPlayer> chosen, std::vector<Ref<ServerPlayer>> players)
{
    constexpr float size = .65f;
    constexpr auto onlyFaces = PlayerAvatarWidget::DisplayMode::None;
    if (players.empty())
        players = BoardSceneContext->PlayerManager()->Players();
    Shuffle(players);
    DestroyChildren(*m_RPPlayerIconsGridPanel);
    DestroyChildren(*m_RPChosenPlayerContainer);
    for (const Ref<ServerPlayer>& shown : ReelOf(chosen, players))
        GenericUI->CreateAvatarWidget(shown->playerData, onlyFaces, m_RPPlayerIconsGridPanel)->SetWidgetScale(size);
    GenericUI->CreateAvatarWidget(chosen->playerData, onlyFaces, m_RPChosenPlayerContainer);
}

Routine BoardServerUI::ShowRandomGameSelector(std::string header, std::string levelName, ETheme theme)
{
    FillGames(levelName, theme);
    StartDelayedAction(*this, [levelName] { SayNameOf(levelName); }, 3.4f);
    co_await ShowRandomizer(header, NameOf(levelName, theme), false);
}

Routine BoardServerUI::ShowRandomPlayerSelector(std::string header, Ref<ServerPlayer> choosedPlayer, std::vector<Ref<ServerPlayer>> players)
{
    FillPlayers(choosedPlayer, players);
    co_await ShowRandomizer(header, choosedPlayer->avatarInfo->LocalizedPlayerName(), true);
}

Routine BoardServerUI::ShowRandomizer(std::string header, std::string selected, bool isPlayerRandomizer)
{
    m_RandomPanel->SetActive(true);
    m_RPGameIconsGridPanel->object->SetActive(!isPlayerRandomizer);
    m_RPPlayerIconsGridPanel->object->SetActive(isPlayerRandomizer);
    m_RPChosenPlayerContainer->object->SetActive(isPlayerRandomizer);
    AudioHelper::PlayAudio(Sounds::BOARD_UI_APPEAR);
    m_RPTextPanel->SetActive(false);
    m_RPHeaderText->SetText(BriLocalized(header));
    m_Animator->SetTrigger("random_game_show");
    co_await Seconds(.35f);
    m_Animator->SetTrigger(isPlayerRandomizer ? "random_player_start" : "random_game_start");
    co_await Seconds(.15f);
    AudioHelper::PlayAudio(Sounds::BOARD_RANDOMIZER_START);
    co_await Seconds(2.85f);
    AudioHelper::PlayAudio(Sounds::BOARD_RANDOMIZER_END);
    m_RPTextPanel->SetActive(true);
    m_RPNameText->SetText(selected);
    PunchScale(m_RPTextPanel->transform(), Vector3(.3f, .3f, 0), .4f);
    co_await Seconds(2.5f);
}

void BoardServerUI::HideRandomizer()
{
    if (m_RandomPanel->IsActive())
        m_Animator->SetTrigger("random_game_hide");
}
