#pragma once
#include "ServerPlayerManagerBase.h"

// The player manager of nearly every level: passes each phone's button and props on to its character.
class ServerPlayerManager : public ServerPlayerManagerBase {
public:
    using ButtonDown = Callback<void(uint8_t buttonId)>;
    using ButtonUp = Callback<void(float duration, uint8_t buttonId)>; // duration is 0, because phones do not send it

    void AddListenerForButtonDown(const std::string& guid, ButtonDown handler);
    void AddListenerForButtonUp(const std::string& guid, ButtonUp handler);
    void RemoveListenerForButtonDown(const std::string& guid, const ButtonDown& handler);
    void RemoveListenerForButtonUp(const std::string& guid, const ButtonUp& handler);
    void SetPlayerButtonDown(const std::string& guid, uint8_t buttonId);
    void SetPlayerButtonUp(const std::string& guid, float duration, uint8_t buttonId);

    virtual void TriggerRididiIntroAnims(bool forceAssigned); // true: each ape's own intro; false: random intros

    void OnCreate() override;

protected:
    void OnPlayersCreated() override;

private:
    void OnButtonDownMessage(const GubboButtonDownMessageEvent& event);
    void OnButtonUpMessage(const GubboButtonUpMessageEvent& event);
    void OnPropsChanged(const GubboPropsChangedEvent& event);

    Ref<AnimatorController> m_PlayerAnimatorOverride; // for all apes of the level

    std::map<std::string, Delegate<uint8_t>> m_OnPlayerButtonDownEvent;
    std::map<std::string, Delegate<float, uint8_t>> m_OnPlayerButtonEvent;

    CLASS(ServerPlayerManager, ServerPlayerManagerBase, m_PlayerAnimatorOverride)
};

struct DistributedTeamEvent : BRBaseEvent {
    std::vector<Ref<ServerPlayer>> Players; // in the order of joining
};

// Two against two: splits the players into teams and places each team at its own end.
class ServerTeamPlayerManager : public ServerPlayerManager {
public:
    void SetPlayerTeam(Ref<ServerPlayer> player, EPlayerTeam team);
    EPlayerTeam GetTeamForPlayer(Ref<ServerPlayer> player) const { return player->Team; }
    EPlayerTeam GetTeamForPlayer(const std::string& guid) const { return GetPlayerFromGuid(guid)->Team; }
    std::vector<Ref<ServerPlayer>> GetPlayersForTeam(EPlayerTeam team) const;

protected:
    void OnPlayersCreated() override;
    void SpawnPlayerToPosition(const std::string& guid) override;

private:
    void PutOnShirt(const ServerPlayer& player) const;

    std::vector<Ref<SceneObject>> m_Shirts; // for team One and team Two; empty: only positions tell the teams apart

    std::vector<Ref<ServerPlayer>> m_TeamOnePlayers, m_TeamTwoPlayers;

    CLASS(ServerTeamPlayerManager, ServerPlayerManager, m_Shirts)
};
