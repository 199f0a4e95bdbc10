#pragma once
#include "game/ui/host/UIServerGeneric.h"
#include "Long.h"

class LongPlayer;

// The part of the television's UI that only this minigame has: how far each player has come, and the number of the flight.
class LongServerUI : public InLevel<UIServerGameSpecific, ILongSceneContextInjector> {
public:
    enum class EServerUIState { CUSTOM = static_cast<int>(UIServerGeneric::EServerUIState::HIGHEST) + 1 };

    void ShowDistanceBar(bool show);
    void UpdateDistanceBar(float camera); // 0 to 1: position of the camera along the track
    void ShowMarkerForAllPlayers(bool show);
    void ShowMarkerForPlayer(const LongPlayer& player, bool show);
    void ShowFlight(int flight, int all);                  // shown until an ape is shot
    Ref<SceneObject> ShowMetres(const LongPlayer& player); // at its feet; the caller destroys the label
    void StartPlayerMoving(const LongPlayer& player);
    void PlayerLanded(const LongPlayer& player);
    void RoundReset();

    void OnCreate() override;

private:
    void OnStartLevel(const SceneLoader::StartGameEvent& event);
    void CreateMarkerForPlayer(const LongPlayer& player);
    void UpdateMarkerForPlayer(const LongPlayer& player);
    SceneObject& Marker(const LongPlayer& player) const;

    Ref<SceneObject> m_AvatarIndicatorPrefab, m_MetresPrefab;
    Ref<Label> m_Flight;

    std::map<std::string, Ref<SceneObject>> m_Indicators; // by player GUID

    CLASS(LongServerUI, UIServerGameSpecific, m_AvatarIndicatorPrefab, m_MetresPrefab, m_Flight)
};
