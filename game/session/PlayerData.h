#pragma once
#include "engine/render/Texture.h"
#include "game/characters/AvatarInfo.h"
#include "game/characters/EAvatarPropId.h"
#include "game/foundation/BRMonoBehaviour.h"
#include "game/level/items/ItemType.h"
#include "SessionEvents.h"

enum class EPlayerTeam : int32_t { None = -1, One, Two };
inline EPlayerTeam Opponent(EPlayerTeam team) { return team == EPlayerTeam::One ? EPlayerTeam::Two : EPlayerTeam::One; }

class PlayerData;

struct OnPlayerDataUpdated : BRBaseEvent { // at most once per frame, after the player's data has changed
    std::string Guid;
    Ref<PlayerData> Data;
};
struct OnPlayersChangedEvent : BRBaseEvent {
    std::vector<Ref<PlayerData>> Players;
};

// One player, human or AI, connected or not: identity, appearance, and what the player has won. It lasts for the whole session. Characters
// and widgets are created from it and write their results back.
class PlayerData : public BRGameObject {
public:
    static constexpr int32_t NO_AVATAR_ID = -1;

    struct PlayerPropsChangedEvent : BRBaseEvent {
        std::vector<EAvatarPropId> WornProps;
        std::string PlayerGuid;
    };

    std::string Guid;            // the same from one session to the next
    float AddedToServerTime = 0; // game time
    int32_t JoinNumber = 0;      // the smaller number comes first if two players joined at the same time
    bool IsAI = false;
    bool InGame = false;                      // takes part in the running session
    int32_t PositionInLastSession = 4;        // 1 is best
    int32_t BuildNumber = 0;                  // of the app on the player's phone
    float BackgroundDisconnectTimestamp = -1; // real time when a phone in the background is disconnected; −1: not in the background
    bool HasAllData = false;                  // has an avatar and a photo
    EPlayerTeam Team = EPlayerTeam::None;

    // Changing a value below raises `OnPlayerDataUpdated`, or `PlayerPropsChangedEvent` for props.
    int32_t AvatarId() const { return m_avatarId; }
    void SetAvatarId(int32_t avatarId);
    void SetLocalAvatarId(int32_t avatarId); // ignores `NO_AVATAR_ID` and the current avatar
    Ref<AvatarInfo> Avatar() const;          // colours and name of the avatar
    Color GetColor() const;                  // grey without an avatar
    std::string PlayerName() const;          // the name of the avatar's colour

    const std::vector<uint8_t>& PhotoData() const { return m_photoData; } // JPEG, as the phone sent it
    bool CreatePlayerImage(std::vector<uint8_t> bytes);                   // false: not a valid photo, nothing changes
    Ref<Texture> AvatarPhoto() const { return m_AvatarPhoto; }
    void SetAvatarPhoto(Ref<Texture> photo);

    const std::vector<EAvatarPropId>& Props() const { return m_Props; }
    void SetProps(std::vector<EAvatarPropId> props);
    void OnPropsChanged(); // informs the characters that wear them

    bool IsDisconnected() const { return m_IsDisconnected; }
    void SetIsDisconnected(bool disconnected);
    bool IsControlledByAI() const { return IsAI || (m_IsDisconnected && InGame); }
    bool IsCurrentlyHuman() const { return !IsAI && !m_IsDisconnected; }

    int32_t PointsCount() const { return m_PointsCount; } // in this level
    void SetPointsCount(int64_t points);
    int32_t StarsCount() const { return m_StarsCount; } // in this session
    void SetStarsCount(int64_t stars);
    int32_t StarsInLastLevel() const { return m_StarsInLastLevel; }
    void SetStarsInLastLevel(int64_t stars);
    void GiveStar() { SetStarsCount(int64_t(m_StarsCount) + 1); }
    void ResetLevelData() { SetPointsCount(0); }

    const std::vector<ItemType>& OwnItems() const { return m_OwnItems; } // collected in this level
    void AddItem(ItemType item);
    void ClearItems();

    void NotifyOfUpdate() { m_ShouldCallUpdate = true; }
    static Ref<PlayerData> LocalData(); // on a phone: its own player
    std::string ToString() const;

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void OnRestartFullGameFinished(const RestartFullGameFinishedEvent&);
    void SetCount(int32_t& count, int64_t value);

    int32_t m_avatarId = NO_AVATAR_ID;
    Ref<Texture> m_AvatarPhoto, m_OwnedPhoto; // `m_OwnedPhoto` is created and destroyed by this object
    std::vector<uint8_t> m_photoData;
    std::vector<EAvatarPropId> m_Props;
    std::vector<ItemType> m_OwnItems;
    bool m_IsDisconnected = false;
    int32_t m_PointsCount = 0, m_StarsCount = 0, m_StarsInLastLevel = 0;
    bool m_ShouldCallUpdate = false;

    CLASS(PlayerData, BRGameObject)
};
