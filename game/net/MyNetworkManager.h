#pragma once
#include "engine/data/Json.h"
#include "engine/net/NetworkManager.h"
#include "game/platform/ConsoleServices.h"
#include "game/session/SceneLoader.h"
#include "NetworkSender.h"

// A text that was added to a message later: it stands at the end, and is left out while it is empty, so that whoever does not know it
// misses nothing.
struct LaterText : std::string {
    using std::string::operator=;
};
inline void Write(NetworkWriter& to, const LaterText& value)
{
    if (!value.empty())
        to.Text(value);
}
inline void Read(NetworkReader& from, LaterText& value) { value = from.IsAtEnd() ? "" : from.Text(); }

// On the host: lets phones join, keeps everybody's record and tells the phones about it. On a phone: the way to the host.
class MyNetworkManager : public NetworkManager {
public:
    static constexpr uint8_t NETWORK_LEVEL_ID = 254, GUBBO_LEVEL_ID = 253;
    static constexpr size_t MAX_PLAYERS = 4;

    struct PlayerIntroductionMessage : LevelMessage {
        static constexpr Sender sender = Sender::Phone;
        static constexpr float rest = .5f;
        std::string Guid; // the player, for good
        int32_t ClientBuildNumber = 0;
        LaterText Secret; // which this host told the phone before
        FIELDS(Guid, ClientBuildNumber, Secret)
    };
    struct PlayerIntroductionEvent : NetworkEvent<PlayerIntroductionMessage> {};

    struct PlayerDataMessage : LevelMessage {
        static constexpr Sender sender = Sender::Host;
        std::string PlayerGuid; // who is described
        int32_t AvatarId = PlayerData::NO_AVATAR_ID;
        std::vector<uint8_t> PhotoData;
        bool ReinitPlayer = false; // tells a phone about itself when it joins
        std::string ServerSessionId, LangCode;
        LaterText Secret; // with ReinitPlayer: by which the host knows this phone again; nobody else ever hears it
        FIELDS(PlayerGuid, AvatarId, PhotoData, ReinitPlayer, ServerSessionId, LangCode, Secret)
    };
    struct PlayerDataEvent : NetworkEvent<PlayerDataMessage> {};

    static Ref<MyNetworkManager> Instance();

    Delegate<const std::string&> OnPlayerAdded, OnPlayerDisconnected; // with the player's identifier

    // Players, in the order in which they joined
    Ref<PlayerData> GetPlayerData(const std::string& guid, bool createIfNull = false);
    bool HasPlayer(const std::string& playerGuid) const { return m_PlayerData.contains(playerGuid); }
    std::vector<Ref<PlayerData>> GetPlayers(bool includeAI, bool includeDisconnected) const;
    std::vector<Ref<PlayerData>> GetIngamePlayers() const; // who takes part, also without a phone

    // Host
    bool SignInPlayersEnabled() const { return m_SignInPlayersEnabled; }
    void SetSignInPlayersEnabled(bool enabled); // closing it makes those who are there the players of the game
    int RemainingPlayerCountToPause = -1;       // for the display of lost players
    void KeepPlacesOfLostPhones();              // when a game begins, once nobody new can join
    void BeginServer(bool loadScene);
    void ShutdownServer();
    void AddAIPlayer();
    void RemoveAIPlayer(); // the one that came last
    void RemoveDisconnectedAndAIPlayers();
    void PhotoChangedForPlayer(const std::string& guid, const std::vector<uint8_t>& photoData);
    void OweStars(const std::string& guid, int stars); // to a phone that is away: it gets them when it comes back
    void DisconnectClient(const std::string& guid);
    bool MaySend(const std::string& guid, int16_t type) const; // before it is a player a phone may only introduce itself

    // The television's own Wi-Fi, for places without any. Each change of the address means that phones have to join again.
    struct ServerIPConfigChanged : BRBaseEvent {
        std::string IPAddress;
        QZ5Hotspot::WifiInfo WifiInfo;
    };
    bool StartQZ5Hotspot();
    void StopQZ5Hotspot();
    bool IsQZ5HotspotRunning() const { return m_HotspotRunning; }
    const QZ5Hotspot::WifiInfo& HotspotInfo() const { return m_HotspotInfo; }
    const std::string& CurrentIpAddress() const // under which phones can join
    {
        return !pageAddress.empty() ? pageAddress : m_IsUsingHotspot ? m_HotspotInfo.IPAddress : networkAddress;
    }
    Routine RestartWithBind(bool enableHotspot, QZ5Hotspot::WifiInfo info);

    // Levels that are loaded
    bool NeedToShowReadyButton() const;
    void StartGame(bool isPracticeMode, const std::string& loadID = {}); // without an identifier: whichever is held

    // Phone
    Delegate<const std::string&> OnInitialPlayerDataReceived; // the host has accepted this phone; with its player
    Delegate<const std::string&> OnClientDisconnected;        // "user" or "timeout"
    void BeginClient(const std::string& ipAddress);
    void ForceReconnect(); // to the last host
    void ForceDisconnect(bool forceRaiseDisconnectEvent, bool deliberate);
    void CheckClientConnections(); // in every frame of the next 3 s
    bool CanDisconnect() const { return m_ConnectingToServer || IsClientConnected(); }
    bool IsConnectingToServer() const { return m_ConnectingToServer; }
    bool WasRefused() const { return m_WasRefused; } // the last host was there, but had no place
    const std::string& LastServerAddress() const { return m_LastServerAddress; }
    const std::string& LocalGuid() const; // as this host calls the phone
    Ref<PlayerData> LocalPlayerData();
    void BeginMockupClient(); // the phone's scenes without a host

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;

protected:
    void OnServerConnect(ConnectionPtr connection) override;
    void OnServerDisconnect(ConnectionPtr connection) override;
    void OnClientConnect(ConnectionPtr connection) override;

private:
    void RegisterMessages();
    Ref<PlayerData> AddRecord(const std::string& guid);

    // Host
    static void Tell(const std::string& text); // whoever started the game in a terminal; developers have it in their log
    void TellAddress() const;
    static void Report(const std::string& event, const std::string& guid, Json::Map data = {});
    Routine FollowNetwork();
    void LookAfterNewcomers();
    void PlayerIntroductionReceived(const PlayerIntroductionEvent& event);
    bool MayJoin(const std::string& guid) const;
    bool IsOwner(const PlayerIntroductionMessage& introduction, const Connection& phone);
    void ConnectPlayer(const std::string& guid, int buildNumber);
    void AddPlayerData(const std::string& guid);
    void RemovePlayer(const std::string& guid);
    void AddPlayerState(const std::string& guid);
    void ClaimAvatarId(const std::string& guid);
    void SendInfoAboutPlayerToPlayer(const std::string& guid, const std::string& toGuid, bool includePhoto, bool reinitPlayer = false);
    void ExchangeInfoWithOthers(const std::string& guid);
    void OnPlayerPropsChanged(const GubboPropsChangedEvent& event);
    void OnClientBackgroundModeChanged(const ClientBackgroundModeChangedEvent& event);
    void RefreshVersionIndicator();

    void OnSceneStartedLoading(const SceneLoader::OnGameStartedLoading& event);
    void OnScenePreLoaded(const SceneLoader::OnGamePreLoaded& event);
    void ShowReadyOnServerAndClient();

    // Phone
    Routine BeginClientCR();
    void OnConnectionLost(ReceivedMessage& notification);
    void OnPlayerDataReceived(const PlayerDataEvent& event);
    void ForgetOldestOther();
    void CleanupClientConnection(bool goesForGood = false);

    static inline Ref<MyNetworkManager> m_Instance;

    struct Gone {
        double Since = 0; // real time
        int32_t JoinNumber = 0;
        int32_t AvatarId = PlayerData::NO_AVATAR_ID;
        std::vector<EAvatarPropId> Props;
        std::vector<uint8_t> Photo;
    };

    struct Owner {
        std::string Secret;
        std::string Address; // from which its phone came last
        int StarsOwed = 0;
    };

    std::map<std::string, Ref<PlayerData>> m_PlayerData;
    std::map<std::string, Gone> m_Gone;                      // who has just left, by identifier
    std::map<ConnectionPtr, double> m_Newcomers;             // connections without a player, and when they are closed
    std::vector<PlayerIntroductionEvent> m_EarlyPhones;      // introduced themselves while the television was starting
    std::map<std::string, Owner> m_Owners;                   // of each identifier: the phone that came with it first
    std::map<std::string, PlayerIntroductionEvent> m_Claims; // others, who wait until that phone has fallen silent
    bool m_SignInPlayersEnabled = false;
    float m_BackgroundDisconnectionDelay = 5; // seconds
    bool m_WaitingForPlayersAreReady = false; // the level begins when somebody says so

    QZ5Hotspot m_Hotspot;
    QZ5Hotspot::WifiInfo m_HotspotInfo; // of the last restart
    bool m_HotspotRunning = false, m_IsUsingHotspot = false;
    RoutineHandle m_RestartServerCR;

    std::string m_LastServerAddress, m_Secret, m_GivenGuid; // the last two as that host told them
    bool m_ConnectingToServer = false;
    bool m_AwaitsAnswer = false, m_WasRefused = false; // to the introduction
    RoutineHandle m_BeginClientCoroutine;
    double m_LastConnectionCheckStartTimestamp = 0;

    CLASS(MyNetworkManager, NetworkManager, m_BackgroundDisconnectionDelay)
};
