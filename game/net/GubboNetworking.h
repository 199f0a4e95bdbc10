#pragma once
#include "engine/render/Bitmap.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "NetworkSender.h"

// Sends and receives the messages of one level.
class LevelNetworking : public BRGameObject {
public:
    uint8_t LevelId = 0;

    void SendToClient(const Shared<NetworkMessage>& message, const std::string& playerGuid, Channel channel = Channel::Reliable);
    template<class M>
        requires std::is_base_of_v<NetworkMessage, M>
    void SendToClient(M message, const std::string& playerGuid, Channel channel = Channel::Reliable)
    {
        SendToClient(Shared<M>::Make(std::move(message)), playerGuid, channel);
    }
    void SendToAllClients(const NetworkMessage& message, Channel channel = Channel::Reliable);
    void SendToServer(const NetworkMessage& message, Channel channel = Channel::Reliable);
    void ReregisterMessages();

    void OnCreate() override;

protected:
    virtual void RegisterMessages();

    CLASS(LevelNetworking, BRGameObject)
};

class ServersideClientStateManager;

// Sends and receives all messages of the game, except those for joining. There is one instance for the whole run.
class GubboNetworking : public LevelNetworking {
public:
    static Ref<GubboNetworking> Instance();

    Ref<ServersideClientStateManager> ClientStatesManager() const { return m_ClientStatesManager; }

    // Phone
    void SendProps(std::vector<int32_t> wornProps);
    void SendSelectedGameId(uint8_t gameId, uint8_t themeId, uint8_t mode);
    void SendPhotoTaken(const Bitmap& photo);
    void SendAvatarData(const Bitmap& photo, std::string name);

    // Host
    void SendStarsGained(const std::string& guid, int starsGained);
    void SendVibration(const std::string& guid, std::vector<int64_t> pattern, EVibrationDurations duration);

    void OnCreate() override;

protected:
    void RegisterMessages() override;

private:
    static inline Ref<GubboNetworking> m_Instance;

    Ref<ServersideClientStateManager> m_ClientStatesManager;

    CLASS(GubboNetworking, LevelNetworking)
};
