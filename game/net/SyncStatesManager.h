#pragma once
#include "GubboNetworking.h"

// Keeps one record for each player. Sends the whole record when it is added or on request, and the changes once per frame.
class SyncStatesManager : public BRMonoBehaviour {
public:
    virtual void AddState(const std::string& playerGuid, Shared<BaseClientState> state);
    virtual void RemoveState(const std::string& playerGuid) { m_States.erase(playerGuid); }
    bool HasState(const std::string& playerGuid) const { return m_States.contains(playerGuid); }
    void SendFullState(const std::string& playerGuid);

    template<class T>
    Shared<T> GetState(const std::string& playerGuid) const // null if the player has none
    {
        const auto found = m_States.find(playerGuid);
        return found == m_States.end() ? nullptr : found->second.template As<T>();
    }
    template<class T>
    std::map<std::string, Shared<T>> GetAllStates() const
    {
        std::map<std::string, Shared<T>> states;
        for (const auto& [guid, state] : m_States)
            states[guid] = state.template As<T>();
        return states;
    }

    void OnCreate() override;
    void OnFrame() override;

private:
    void Send(const Shared<BaseClientState>& state, bool whole);

    std::map<std::string, Shared<BaseClientState>> m_States;
    Ref<LevelNetworking> m_Networking;

    CLASS(SyncStatesManager, BRMonoBehaviour)
};
