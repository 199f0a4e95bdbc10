#include "ScoreTables.h"
#include "engine/data/Resources.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "UIServerGeneric.h"

REGISTER(UIWidgetPositioning)
REGISTER(UIServerScoreTable)
REGISTER(UITeamScore)
REGISTER(UIServerScoreTeamTable)

using DisplayMode = PlayerAvatarWidget::DisplayMode;

void UIServerScoreTable::OnFirstFrame()
{
    if (!sceneContext)
        Inject(sceneContext, *object);
}

void UIServerScoreTable::CreateScoreTables(const std::vector<Ref<PlayerData>>& players)
{
    if (!sceneContext)
        Inject(sceneContext, *object);
    ClearScoreTables();
    const DisplayMode mode = sceneContext ? sceneContext->ServerUI()->Setting()->AvatarDisplayMode : DisplayMode::ScoreNumberSide;
    for (size_t i = 0; i < players.size(); ++i) {
        const Transform& place = m_widgetPositioning ? *m_widgetPositioning->WidgetOriginalPositions.at(i) : transform();
        m_AvatarWidgets.push_back(CreateWidget(place, &transform(), players[i], mode));
    }
}

Ref<PlayerAvatarWidget> UIServerScoreTable::CreateWidget(const Transform& place, Ref<Transform> parent, Ref<PlayerData> player,
                                                         DisplayMode mode)
{
    const auto widget = Instantiate(m_AvatarWidgetPrefab->object, place.Position(), place.Rotation(), parent)->Get<PlayerAvatarWidget>();
    widget->SetWidgetScale(UIServerGeneric::AvatarWidget_ScoreTableScale);
    widget->SetPlayer(player);
    widget->ShowName = false;
    widget->ShowSabotages = true;
    widget->SetMode(mode);
    widget->AnimalMode = PlayerAvatarWidget::AnimalDisplayMode::ShownRotated;
    widget->SetShouldUpdateScoreVisual(true);
    return widget;
}

void UIServerScoreTable::ClearScoreTables()
{
    for (const Ref<PlayerAvatarWidget>& widget : m_AvatarWidgets)
        if (widget)
            Destroy(widget->object);
    m_AvatarWidgets.clear();
}

// Teams

void UITeamScore::SetPlayerColors(const Colors& colors)
{
    for (const Ref<Image>& image : m_FirstHalf)
        image->color = colors[0];
    for (const Ref<Image>& image : m_SecondHalf)
        image->color = colors[1];
}

void UITeamScore::SetPoints(int32_t points)
{
    constexpr float larger = .3f, seconds = .6f, swings = 4;
    m_PointsLabel->SetText(std::to_string(points));
    if (std::exchange(m_Points, points) != points && !m_Bounce.IsActive())
        m_Bounce = PunchScale(m_PointsLabel->transform(), Vector3(larger), seconds, swings).SetClock(Clock::Game);
}

void UIServerScoreTeamTable::OnCreate()
{
    m_Animator = object->Get<Animator>();
    for (const Team* team : {&m_TeamOne, &m_TeamTwo}) {
        team->ScoreCanvas->alpha = 0;
        team->Score->SetPoints(0);
    }
    BREvents::AddListener(this, &UIServerScoreTeamTable::OnPlayerPointsChanged);
}

void UIServerScoreTeamTable::ClearScoreTables()
{
    UIServerScoreTable::ClearScoreTables();
    m_TeamOne.widgets.clear();
    m_TeamTwo.widgets.clear();
}

EPlayerTeam UIServerScoreTeamTable::TeamOfPlayer(const std::string& guid)
{
    return sceneContext->PlayerManager().As<ServerTeamPlayerManager>()->GetTeamForPlayer(guid);
}

void UIServerScoreTeamTable::CreateScoreTables(const std::vector<Ref<PlayerData>>& players)
{
    if (!sceneContext)
        Inject(sceneContext, *object);
    ClearScoreTables();
    for (const Ref<PlayerData>& player : players) {
        Log::Write(LogKind::Log, "player guid = " + player->Guid, this);
        const EPlayerTeam number = TeamOfPlayer(player->Guid);
        Team& team = TeamOf(number);
        const Ref<Transform> place = team.PlayerAvatarDummy.at(team.widgets.size());
        const Ref<PlayerAvatarWidget> widget = CreateWidget(*place, place, player, DisplayMode::None);
        team.widgets.push_back(widget);
        // The list contains team one, the last player first, then team two, the first player first.
        m_AvatarWidgets.insert(number == EPlayerTeam::One ? m_AvatarWidgets.begin() : m_AvatarWidgets.end(), widget);
        team.Score->SetPoints(player->PointsCount());
    }
    const auto color = [](const Ref<PlayerAvatarWidget>& widget) {
        const Ref<AvatarInfo> avatar = widget->Player()->Avatar();
        return avatar ? avatar->UIColor() : Color(1, 1, 1);
    };
    for (const Team* team : {&m_TeamOne, &m_TeamTwo})
        if (!team->widgets.empty()) // a single player provides both colours
            team->Score->SetPlayerColors({color(team->widgets.front()), color(team->widgets.back())});
}

void UIServerScoreTeamTable::OnPlayerPointsChanged(const OnPlayerPointsChangedEvent& event)
{
    const EPlayerTeam team = TeamOfPlayer(event.PlayerGuid) == EPlayerTeam::One ? EPlayerTeam::One : EPlayerTeam::Two;
    TeamOf(team).Score->SetPoints(ScoringManager::Instance()->GetPointsForTeam(team));
}

void UIServerScoreTeamTable::AnimateTeamMatchup()
{
    m_Animator->SetTrigger("RoundStart");
    m_TeamOne.ScoreCanvas->alpha = m_TeamTwo.ScoreCanvas->alpha = 1;
}

void UIServerScoreTeamTable::Hide() { m_Animator->SetTrigger("Hide"); }
