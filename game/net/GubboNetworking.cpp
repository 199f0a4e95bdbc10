#include "GubboNetworking.h"
#include "MyNetworkManager.h"
#include "ServersideClientStateManager.h"

REGISTER(LevelNetworking)
REGISTER(GubboNetworking)

void LevelNetworking::OnCreate()
{
    LevelId = MyNetworkManager::GUBBO_LEVEL_ID;
    BRGameObject::OnCreate();
    RegisterMessages();
}

void LevelNetworking::RegisterMessages()
{
    NetworkSender::RegisterMessage<VibrateMessage, VibrateMessageEvent>(LevelId);
    NetworkSender::RegisterMessage<PhotoTakenMessage, PhotoTakenEvent>(LevelId);
    NetworkSender::RegisterMessage<CustomizeAvatarMessage, CustomizeAvatarEvent>(LevelId);
    NetworkSender::RegisterMessage<AvatarDataMessage, AvatarDataEvent>(LevelId);
    NetworkSender::RegisterMessage<ClientBackgroundModeChangedMessage, ClientBackgroundModeChangedEvent>(LevelId);
}

void LevelNetworking::ReregisterMessages()
{
    NetworkSender::UnregisterLevel(LevelId);
    RegisterMessages();
}

void LevelNetworking::SendToClient(const Shared<NetworkMessage>& message, const std::string& playerGuid, Channel channel)
{
    NetworkSender::SendMessageToClient(LevelId, message, playerGuid, channel);
}

void LevelNetworking::SendToAllClients(const NetworkMessage& message, Channel channel)
{
    NetworkSender::SendMessageToAllClients(LevelId, message, channel);
}

void LevelNetworking::SendToServer(const NetworkMessage& message, Channel channel)
{
    NetworkSender::SendMessageToServer(LevelId, message, channel);
}

Ref<GubboNetworking> GubboNetworking::Instance()
{
    if (!m_Instance)
        m_Instance = Find<GubboNetworking>();
    return m_Instance;
}

void GubboNetworking::OnCreate()
{
    LevelNetworking::OnCreate();
    m_Instance = this;
    m_ClientStatesManager = object->Add<ServersideClientStateManager>();
}

void GubboNetworking::RegisterMessages()
{
    LevelNetworking::RegisterMessages();
    NetworkSender::RegisterMessage<GubboClientState, RididItateUpdateMessageEvent>(LevelId);
    NetworkSender::RegisterMessage<ButtonDownMessage, GubboButtonDownMessageEvent>(LevelId);
    NetworkSender::RegisterMessage<ButtonUpMessage, GubboButtonUpMessageEvent>(LevelId);
    NetworkSender::RegisterMessage<LoadSceneMessage, GubboGameSelectedEvent>(LevelId);
    NetworkSender::RegisterMessage<ControlMessage, GubboControlEvent>(LevelId);
    NetworkSender::RegisterMessage<CustomGameMessage, GubboCustomGameAddedEvent>(LevelId);
    NetworkSender::RegisterMessage<PropsChangedMessage, GubboPropsChangedEvent>(LevelId);
    NetworkSender::RegisterMessage<StarGainedMessage, RididItarsGainedChangedEvent>(LevelId);
}

// The host forwards photos inside larger messages, so a photo must be a little smaller than the largest message.
static std::vector<uint8_t> EncodePhoto(const Bitmap& photo)
{
    static constexpr size_t mostBytes = 60000;
    std::vector<uint8_t> bytes;
    for (int quality = 75; quality > 0; quality -= 15)
        if (bytes = photo.ToJpeg(quality); bytes.size() <= mostBytes)
            return bytes;
    return EncodePhoto(photo.Scaled(std::max(1, photo.width / 2), std::max(1, photo.height / 2)));
}

void GubboNetworking::SendProps(std::vector<int32_t> wornProps)
{
    PropsChangedMessage message;
    message.PropIds = std::move(wornProps);
    SendToServer(message);
}

void GubboNetworking::SendSelectedGameId(uint8_t gameId, uint8_t themeId, uint8_t mode)
{
    LoadSceneMessage message;
    message.LevelId = gameId;
    message.ThemeId = themeId;
    message.Mode = mode;
    SendToServer(message);
}

void GubboNetworking::SendPhotoTaken(const Bitmap& photo)
{
    PhotoTakenMessage message;
    message.PhotoData = EncodePhoto(photo);
    SendToServer(message);
}

void GubboNetworking::SendAvatarData(const Bitmap& photo, std::string name)
{
    AvatarDataMessage message;
    message.PhotoData = EncodePhoto(photo);
    message.Name = std::move(name);
    SendToServer(message);
}

void GubboNetworking::SendStarsGained(const std::string& guid, int starsGained)
{
    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    if (const Ref<PlayerData> player = manager->GetPlayerData(guid); player && player->IsDisconnected())
        manager->OweStars(guid, starsGained);
    StarGainedMessage message;
    message.StarGained = starsGained;
    SendToClient(std::move(message), guid);
}

void GubboNetworking::SendVibration(const std::string& guid, std::vector<int64_t> pattern, EVibrationDurations duration)
{
    VibrateMessage message;
    message.Pattern = std::move(pattern);
    message.Duration = duration;
    SendToClient(std::move(message), guid);
}
