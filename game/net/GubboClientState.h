#pragma once
#include "game/foundation/ETheme.h"
#include "SyncState.h"
#include "WireMessages.h"

// The phone's screens. GubboClientState::EClientUIState continues the numbering.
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
    SyncArray<std::string> AlivePlayerGUIDs = std::vector<std::string>(); // players who are still in the game
    bool IsFullState = false;                                             // this message contains the whole record, not only changes

    int GetIndexFromGUID(const std::string& guid) const; // in OrderedPlayersGuids; logs an error and returns −1 if unknown

    bool IsEqual(const SyncState& other) const override;
    void CopyState(const SyncState& other) override;

protected:
    static std::vector<SyncProperty> OwnProperties();
};

// Everything that determines what a player's phone shows. The host changes it, and the phone updates its screen.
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

    SyncArray<uint8_t> EnabledGamesIds; // indices in the catalogue
    uint8_t SelectedGameId = 0;
    std::optional<std::string> ControlStateJson; // ControlState of the menu panel
    bool IsInBongoTime = false;
    bool IsOwningCoconut = false;
    uint8_t GameSpecificParam = NONE; // EGameSpecificParam, set by the running game
    uint8_t CurrentGameMechanic = 0;  // ECoreMechanic
    bool ShouldShowTapText = true;
    bool IsServerPaused = false;
    EDifficultyMode DifficultyAvailable = EDifficultyMode::EASY; // the highest that is unlocked

    GubboClientState();

    void SetControlState(std::string panelName, std::vector<std::string> customGameKeys,
                         std::vector<std::string> disabledButtonsOnActivePanel);
    std::optional<ControlState> GetControlState() const; // empty until the host has sent one, or if it is unreadable

    Shared<SyncState> Clone() const override;
    bool IsEqual(const SyncState& other) const override;
    void CopyState(const SyncState& other) override;

protected:
    const std::vector<SyncProperty>& Properties() const override;

private:
    ControlState m_ControlState;
};
