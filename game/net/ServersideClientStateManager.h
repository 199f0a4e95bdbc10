#pragma once
#include "game/foundation/BRTimeManager.h"
#include "SyncStatesManager.h"

// Controls what the phones show. Changes are sent once per frame.
class ServersideClientStateManager : public SyncStatesManager {
public:
    template<class T>
    void UpdateClient(const std::string& guid, const std::function<void(T&)>& action)
    {
        action(*GetState<T>(guid));
    }
    template<class T>
    void UpdateAllClients(const std::function<void(T&)>& action)
    {
        for (const auto& [guid, state] : GetAllStates<T>())
            action(*state);
    }

    void SetAllServerPause(bool toggled);
    void SetServerPause(const std::string& guid, bool toggled);
    void SetAllActionButtonEnabled(bool enabled);
    void SetActionButtonEnabled(const std::string& guid, bool enabled);
    void SetAllActionButtonDoAttract(bool enabled);
    void SetActionButtonDoAttract(const std::string& guid, bool enabled);
    void SetAllBongoTimeToggled(bool toggled);
    void SetBongoTimeToggled(const std::string& guid, bool toggled);
    void SetAllCoconutOwnedToggled(bool toggled);
    void SetCoconutOwnedToggled(const std::string& guid, bool toggled);
    void SetAllGameSpecificParam(uint8_t stateParam);
    void SetGameSpecificParam(const std::string& guid, uint8_t stateParam);
    void SetAllCurrentMechanicParam(uint8_t gameMechanic, bool showTapText);
    void SetAllDifficultyParam(EDifficultyMode stateParam);
    void UpdateClientState(const std::string& guid, EnumValue newUIState);
    void UpdateAllClientStatesUI(EnumValue newUIState);

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnDestroy() override;

private:
    void OnPausedStateChanged(const TimeManagerPausedStateChanged& event) { SetAllServerPause(event.Paused); }
    void OnPlayerAdded(const std::string& guid);

    CLASS(ServersideClientStateManager, SyncStatesManager)
};
