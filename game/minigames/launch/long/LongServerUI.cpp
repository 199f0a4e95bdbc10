#include "LongServerUI.h"
#include "engine/data/Resources.h"
#include "game/ui/shared/PlayerColored.h"
#include "LongPlayer.h"
#include "LongPlayerManager.h"

REGISTER(LongServerUI)

void LongServerUI::OnCreate()
{
    InLevel::OnCreate();
    CreateState(EServerUIState::CUSTOM);
    BREvents::AddListener(this, &LongServerUI::OnStartLevel);
}

void LongServerUI::OnStartLevel(const SceneLoader::StartGameEvent& event)
{
    if (event.LevelId != longSceneContext->LevelId())
        return;
    GenericUI->DistanceIndicator()->SetIndicatorStyle(DistanceIndicator::IndicatorStyle::BOTTOM_START_LEFT);
    ShowDistanceBar(false);
    longSceneContext->PlayerManager()->ForEach<LongPlayer>([this](LongPlayer& player) { CreateMarkerForPlayer(player); });
    ShowMarkerForAllPlayers(false);
}

void LongServerUI::CreateMarkerForPlayer(const LongPlayer& player)
{
    const Ref<SceneObject> marker = Instantiate(m_AvatarIndicatorPrefab, transform());
    m_Indicators[player.Guid()] = marker;
    ApplyPlayerColors(player.playerData, *marker, true);
    GenericUI->DistanceIndicator()->RegisterMarker(marker, 0);
}

SceneObject& LongServerUI::Marker(const LongPlayer& player) const { return *m_Indicators.at(player.Guid()); }

void LongServerUI::ShowDistanceBar(bool show) { GenericUI->DistanceIndicator()->Show(show); }

void LongServerUI::ShowMarkerForAllPlayers(bool show)
{
    for (const auto& [guid, marker] : m_Indicators)
        marker->SetActive(show);
}

void LongServerUI::ShowMarkerForPlayer(const LongPlayer& player, bool show) { Marker(player).SetActive(show); }

// During play

void LongServerUI::ShowFlight(int flight, int all)
{
    m_Flight->SetText(BriLocalized("LONG_FLIGHT_COUNTER", flight, all));
    m_Flight->object->SetActive(true);
}

void LongServerUI::StartPlayerMoving(const LongPlayer& player)
{
    m_Flight->object->SetActive(false);
    Marker(player).InChildren<Animator>(true)->SetTrigger("Moving");
}

void LongServerUI::PlayerLanded(const LongPlayer& player) { Marker(player).InChildren<Animator>(true)->SetTrigger("Landing"); }

void LongServerUI::UpdateDistanceBar(float camera)
{
    GenericUI->DistanceIndicator()->SetIndicatorPosition(camera);
    longSceneContext->PlayerManager()->ForEach<LongPlayer>([this](LongPlayer& player) { UpdateMarkerForPlayer(player); });
    GenericUI->DistanceIndicator()->SpreadFaces();
}

void LongServerUI::UpdateMarkerForPlayer(const LongPlayer& player)
{
    SceneObject& marker = Marker(player);
    GenericUI->DistanceIndicator()->UpdateMarker(marker, player.GetNormalizedDistanceInLevel());
    const Ref<PlainLabel> metres = marker.InChildren<PlainLabel>(true);
    metres->SetEnabled(longSceneContext->SpecificRules()->EnableDistanceText);
    metres->SetText(std::to_string(std::lrint(std::max(player.GetDistanceInLevel(), 0.f))) + "m");
}

Ref<SceneObject> LongServerUI::ShowMetres(const LongPlayer& player)
{
    const long tenths = std::lrint(10 * std::max<double>(player.GetDistanceInLevel(), 0));
    const Ref<SceneObject> plate = Instantiate(m_MetresPrefab, transform());
    plate->InChildren<PlainLabel>()->SetText(BriLocalized("LONG_METRES", tenths / 10, tenths % 10)); // some languages use a decimal comma
    plate->Get<UIFollower>()->GameObjectToFollow = player.Puppet->Root()->object;
    return plate;
}

void LongServerUI::RoundReset()
{
    for (const auto& [guid, marker] : m_Indicators)
        marker->InChildren<Animator>(true)->SetTrigger("Reset");
    ShowMarkerForAllPlayers(false);
}
