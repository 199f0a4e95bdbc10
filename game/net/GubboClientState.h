#pragma once
#include "game/foundation/ETheme.h"
#include "SyncState.h"
#include "WireMessages.h"

// The phone's screens. Games' own go on after these.
enum class UIClientStates : uint8_t {
    EMPTY,
    INTRO,
    LOOK_AT_TV,
    WAIT_FOR_OTHER_PLAYERS,
    WIN_GAME,
    LOSE_GAME,
    ACTION_BUTTON,
    SERVER_SELECT,
    HIGHEST
};

// What every phone screen needs to know.
class BaseClientState : public SyncState {
public:
    AssignedEnum UIState = UIClientStates::LOOK_AT_TV; // or a GubboClientState::EClientUIState
    bool ActionButtonInteractable = true;
    bool ActionButtonDoAttract = true; // glows once when it can be pressed
    std::optional<std::string> ActionButtonText;
    SyncArray<std::string> AlivePlayerGUIDs = std::vector<std::string>(); // who is still in play
    bool IsFullState = false;

    int GetIndexFromGUID(const std::string& guid) const; // among the scene's players; −1 with an error

    bool IsEqual(const SyncState& other) const override;
    void CopyState(const SyncState& other) override;

protected:
    static std::vector<SyncProperty> OwnProperties();
};

// All that a player's phone shows. The host writes it, the phone follows.
class GubboClientState : public BaseClientState {
public:
    static constexpr Sender sender = Sender::Host;

    enum class EClientUIState : uint8_t { SHOW_GAMELIST = 9, TAKE_PHOTO, CONTROL };
    enum EGameSpecificParam : uint8_t { NONE, GOTBUCKET, GOTBEEHIVE, GOTPINEAPPLE, FIRSTPLACE, SECONDPLACE, THIRDPLACE, FOURTHPLACE };

    struct ControlState {
        std::string PanelName;
        std::vector<std::string> CustomGameKeys, DisabledButtonsOnActivePanel;
        RECORD(PanelName, CustomGameKeys, DisabledButtonsOnActivePanel)
    };

    SyncArray<uint8_t> EnabledGamesIds; // of the catalogue
    uint8_t SelectedGameId = 0;
    std::optional<std::string> ControlStateJson; // of the menu panel
    bool IsInBongoTime = false;
    bool IsOwningCoconut = false;
    uint8_t GameSpecificParam = NONE; // what the running game tells of: EGameSpecificParam
    uint8_t CurrentGameMechanic = 0;  // ECoreMechanic
    bool ShouldShowTapText = true;
    bool IsServerPaused = false;
    EDifficultyMode DifficultyAvailable = EDifficultyMode::EASY; // the highest that is unlocked

    GubboClientState();

    void SetControlState(std::string panelName, std::vector<std::string> customGameKeys,
                         std::vector<std::string> disabledButtonsOnActivePanel);
    std::optional<ControlState> GetControlState() const; // none before the host has sent any, or when it cannot be read

    Shared<SyncState> Clone() const override;
    bool IsEqual(const SyncState& other) const override;
    void CopyState(const SyncState& other) override;

protected:
    const std::vector<SyncProperty>& Properties() const override;

private:
    ControlState m_ControlState;
};
