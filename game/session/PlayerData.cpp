#include "PlayerData.h"
#include "game/foundation/D.h"
#include "game/net/MyNetworkManager.h"
#include "game/net/NetworkTypeHandler.h"

REGISTER(PlayerData)

void PlayerData::OnCreate()
{
    BRGameObject::OnCreate();
    BREvents::AddListener(this, &PlayerData::OnRestartFullGameFinished);
}

// Widgets show the photo until they learn that the player has left, so destroy it later. Wait in real time, because players may leave while
// the game is paused.
static Routine ForgetPhotoCR(Ref<Texture> photo)
{
    co_await RealSeconds(1);
    Destroy(photo);
}

void PlayerData::OnDestroy()
{
    if (const Ref<Texture> photo = std::exchange(m_OwnedPhoto, nullptr); photo && !object->IsDestroyed() && !Frame::IsClosing())
        MyNetworkManager::Instance()->StartRoutine(ForgetPhotoCR(photo));
    else
        Destroy(photo); // all players are being destroyed, or the program is closing: no widget needs the photo any more
    BRGameObject::OnDestroy();
}

void PlayerData::OnFrame()
{
    if (std::exchange(m_ShouldCallUpdate, false)) {
        BREvents::Raise(OnPlayerDataUpdated{.Guid = Guid, .Data = this});
    }
    if (BackgroundDisconnectTimestamp > 0 && BackgroundDisconnectTimestamp < Time::real) {
        if (!m_IsDisconnected)
            MyNetworkManager::Instance()->DisconnectClient(Guid);
        BackgroundDisconnectTimestamp = -1;
    }
}

// Stars and final position are kept for the celebration.
void PlayerData::OnRestartFullGameFinished(const RestartFullGameFinishedEvent&)
{
    SetStarsInLastLevel(0);
    ResetLevelData();
    ClearItems();
    Team = EPlayerTeam::None;
}

void PlayerData::SetAvatarId(int32_t avatarId)
{
    m_avatarId = avatarId;
    NotifyOfUpdate();
}

void PlayerData::SetLocalAvatarId(int32_t avatarId)
{
    if (avatarId == NO_AVATAR_ID || avatarId == m_avatarId)
        return;
    SetAvatarId(avatarId);
    D::CoreLogFormat("Setting player avatar to {0}", PlayerName());
}

bool PlayerData::CreatePlayerImage(std::vector<uint8_t> bytes)
{
    static constexpr int largestSide = 1024;
    // Accept only JPEG: other formats can grow without limit when decoded.
    const std::optional<Bitmap> photo = Bitmap::IsQuickJpeg(bytes, largestSide) ? Bitmap::Decode(bytes, largestSide) : std::nullopt;
    if (!photo) {
        D::NetWarning(Format("Ignored the photo of {0}: it is not a JPEG with at most {1} pixels per side", Guid, largestSide));
        return false;
    }
    m_photoData = std::move(bytes);
    if (m_OwnedPhoto)
        m_OwnedPhoto->Set(*photo);
    else
        m_OwnedPhoto = New<Texture>(*photo);
    SetAvatarPhoto(m_OwnedPhoto);
    return true;
}

void PlayerData::SetAvatarPhoto(Ref<Texture> photo)
{
    m_AvatarPhoto = photo;
    NotifyOfUpdate();
}

void PlayerData::SetProps(std::vector<EAvatarPropId> props)
{
    m_Props = std::move(props);
    OnPropsChanged();
}

void PlayerData::OnPropsChanged() { BREvents::Raise(PlayerPropsChangedEvent{.WornProps = m_Props, .PlayerGuid = Guid}); }

void PlayerData::SetIsDisconnected(bool disconnected)
{
    m_IsDisconnected = disconnected;
    NotifyOfUpdate();
}

void PlayerData::SetCount(int32_t& count, int64_t value)
{
    count = static_cast<int32_t>(std::clamp<int64_t>(value, 0, std::numeric_limits<int32_t>::max()));
    NotifyOfUpdate();
}

void PlayerData::SetPointsCount(int64_t points) { SetCount(m_PointsCount, points); }
void PlayerData::SetStarsCount(int64_t stars) { SetCount(m_StarsCount, stars); }
void PlayerData::SetStarsInLastLevel(int64_t stars) { SetCount(m_StarsInLastLevel, stars); }

void PlayerData::AddItem(ItemType item)
{
    m_OwnItems.push_back(item);
    NotifyOfUpdate();
}
void PlayerData::ClearItems()
{
    m_OwnItems.clear();
    NotifyOfUpdate();
}

Ref<PlayerData> PlayerData::LocalData()
{
    if (NetworkTypeHandler::IsClient())
        return MyNetworkManager::Instance()->LocalPlayerData();
    D::NetError("There should be no local player data on server!");
    return nullptr;
}

Ref<AvatarInfo> PlayerData::Avatar() const { return AvatarDistributor::Instance()->GetAvatarFromId(m_avatarId); }

Color PlayerData::GetColor() const
{
    const Ref<AvatarInfo> avatar = m_avatarId == NO_AVATAR_ID ? nullptr : Avatar();
    return avatar ? avatar->AvatarColor() : Color(.5f, .5f, .5f, 1);
}

std::string PlayerData::PlayerName() const
{
    const Ref<AvatarInfo> avatar = m_avatarId == NO_AVATAR_ID ? nullptr : Avatar();
    return avatar ? avatar->name.substr(avatar->name.rfind('/') + 1) : "";
}

std::string PlayerData::ToString() const
{
    return Format("PlayerData - PlayerName: {0}, AvatarId: {1}, IsAI: {2}, CrownsCount: {3}, PointsCount: {4}, IsDisconnected: {5}, "
                  "IsInGame: {6}",
                  PlayerName(), m_avatarId, IsAI, m_StarsCount, m_PointsCount, m_IsDisconnected, InGame);
}
