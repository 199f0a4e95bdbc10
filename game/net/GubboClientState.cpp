#include "GubboClientState.h"
#include "engine/data/Json.h"
#include "game/foundation/D.h"
#include "game/session/EnabledGames.h"
#include "SyncProperties.h"

std::vector<SyncProperty> BaseClientState::OwnProperties()
{
    return SortedByName(
        {
            Synced<&BaseClientState::UIState>("UIState"),
            Synced<&BaseClientState::ActionButtonInteractable>("ActionButtonInteractable"),
            Synced<&BaseClientState::ActionButtonDoAttract>("ActionButtonDoAttract"),
            Synced<&BaseClientState::ActionButtonText>("ActionButtonText"),
            Synced<&BaseClientState::AlivePlayerGUIDs>("AlivePlayerGUIDs"),
            Synced<&BaseClientState::IsFullState>("IsFullState"),
        },
        SyncState::OwnProperties());
}

int BaseClientState::GetIndexFromGUID(const std::string& guid) const
{
    const auto found = std::find(OrderedPlayersGuids->begin(), OrderedPlayersGuids->end(), guid);
    if (found != OrderedPlayersGuids->end())
        return found - OrderedPlayersGuids->begin();
    D::NetError("GUID is less than 0!");
    return -1;
}

bool BaseClientState::IsEqual(const SyncState& state) const
{
    const auto& other = static_cast<const BaseClientState&>(state);
    return UIState.IsSameAssignment(other.UIState) && ActionButtonInteractable == other.ActionButtonInteractable &&
           ActionButtonDoAttract == other.ActionButtonDoAttract && IsFullState == other.IsFullState &&
           ActionButtonText == other.ActionButtonText && AlivePlayerGUIDs.HasEqualValues(other.AlivePlayerGUIDs) &&
           SyncState::IsEqual(other);
}

void BaseClientState::CopyState(const SyncState& state)
{
    const auto& other = static_cast<const BaseClientState&>(state);
    SyncState::CopyState(other);
    UIState = other.UIState;
    ActionButtonInteractable = other.ActionButtonInteractable;
    ActionButtonDoAttract = other.ActionButtonDoAttract;
    AlivePlayerGUIDs = other.AlivePlayerGUIDs;
    IsFullState = other.IsFullState;
    ActionButtonText = other.ActionButtonText;
}

GubboClientState::GubboClientState() : EnabledGamesIds(EnabledGames::Instance()->GetEnabledMinigamesIds()) {}

const std::vector<SyncProperty>& GubboClientState::Properties() const
{
    static const std::vector<SyncProperty> properties = SortedByName(
        {
            Synced<&GubboClientState::EnabledGamesIds>("EnabledGamesIds"),
            Synced<&GubboClientState::SelectedGameId>("SelectedGameId"),
            Synced<&GubboClientState::ControlStateJson>("ControlStateJson"),
            Synced<&GubboClientState::IsInBongoTime>("IsInBongoTime"),
            Synced<&GubboClientState::IsOwningCoconut>("IsOwningCoconut"),
            Synced<&GubboClientState::GameSpecificParam>("GameSpecificParam"),
            Synced<&GubboClientState::CurrentGameMechanic>("CurrentGameMechanic"),
            Synced<&GubboClientState::ShouldShowTapText>("ShouldShowTapText"),
            Synced<&GubboClientState::IsServerPaused>("IsServerPaused"),
            Synced<&GubboClientState::DifficultyAvailable>("DifficultyAvailable"),
        },
        BaseClientState::OwnProperties());
    return properties;
}

void GubboClientState::SetControlState(std::string panelName, std::vector<std::string> customGameKeys,
                                       std::vector<std::string> disabledButtonsOnActivePanel)
{
    m_ControlState = {std::move(panelName), std::move(customGameKeys), std::move(disabledButtonsOnActivePanel)};
    ControlStateJson = ToJson(m_ControlState);
}

std::optional<GubboClientState::ControlState> GubboClientState::GetControlState() const
{
    D::CoreLog("GetControlState - ControlStateJson: " + ControlStateJson.value_or(""));
    ControlState state;
    return FromJson(ControlStateJson.value_or(""), state) ? std::optional(state) : std::nullopt;
}

Shared<SyncState> GubboClientState::Clone() const { return Shared<GubboClientState>::Make(*this); }

bool GubboClientState::IsEqual(const SyncState& state) const
{
    const auto& other = static_cast<const GubboClientState&>(state);
    return SelectedGameId == other.SelectedGameId && ControlStateJson == other.ControlStateJson && IsInBongoTime == other.IsInBongoTime &&
           IsOwningCoconut == other.IsOwningCoconut && GameSpecificParam == other.GameSpecificParam &&
           CurrentGameMechanic == other.CurrentGameMechanic && ShouldShowTapText == other.ShouldShowTapText &&
           IsServerPaused == other.IsServerPaused && DifficultyAvailable == other.DifficultyAvailable &&
           EnabledGamesIds.HasEqualValues(other.EnabledGamesIds) && BaseClientState::IsEqual(other);
}

void GubboClientState::CopyState(const SyncState& state)
{
    const auto& other = static_cast<const GubboClientState&>(state);
    BaseClientState::CopyState(other);
    EnabledGamesIds = other.EnabledGamesIds.Copied(); // a new list counts as changed, so phones get it with every change of the state
    SelectedGameId = other.SelectedGameId;
    ControlStateJson = other.ControlStateJson;
    IsInBongoTime = other.IsInBongoTime;
    IsOwningCoconut = other.IsOwningCoconut;
    GameSpecificParam = other.GameSpecificParam;
    CurrentGameMechanic = other.CurrentGameMechanic;
    ShouldShowTapText = other.ShouldShowTapText;
    IsServerPaused = other.IsServerPaused;
    DifficultyAvailable = other.DifficultyAvailable;
}
