#pragma once
#include "engine/data/Json.h"
#include "engine/net/NetworkManager.h"
#include "game/platform/ConsoleServices.h"
#include "game/session/SceneLoader.h"
#include "NetworkSender.h"

// A text that was added to the end of an existing message type. It is omitted while empty, so that the message stays compatible with
// programs that do not know it.
struct OptionalTrailingText : std::string {
    using std::string::operator=;
};
inline void Write(NetworkWriter& to, const OptionalTrailingText& value)
{
    if (!value.empty())
        to.Text(value);
}
inline void Read(NetworkReader& from, OptionalTrailingText& value) { value = from.IsAtEnd() ? "" : from.Text(); }

// On the host: lets phones join, keeps the players' records and sends them to the phones. On a phone: the connection to the host.
class MyNetworkManager : public NetworkManager {
public:
    static constexpr uint8_t NETWORK_LEVEL_ID = 254, GUBBO_LEVEL_ID = 253;
    static constexpr size_t MAX_PLAYERS = 4;

    struct PlayerIntroductionMessage : LevelMessage {
        static constexpr Sender sender = Sender::Phone;
        static constexpr float minInterval = .5f;
        std::string Guid; // the player's permanent identifier
        int32_t ClientBuildNumber = 0;
        OptionalTrailingText Secret; // sent by this host when the phone joined before
        FIELDS(Guid, ClientBuildNumber, Secret)
    };
    struct PlayerIntroductionEvent : NetworkEvent<PlayerIntroductionMessage> {};

    struct PlayerDataMessage : LevelMessage {
        static constexpr Sender sender = Sender::Host;
        std::string PlayerGuid; // the player whom this message describes
        int32_t AvatarId = PlayerData::NO_AVATAR_ID;
        std::vector<uint8_t> PhotoData;
        bool ReinitPlayer = false; // the message tells a joining phone about its own player
        std::string ServerSessionId, LangCode;
        OptionalTrailingText Secret; // only with ReinitPlayer: lets the host recognise this phone later. No other phone ever gets it.
        FIELDS(PlayerGuid, AvatarId, PhotoData, ReinitPlayer, ServerSessionId, LangCode, Secret)
    };
    struct PlayerDataEvent : NetworkEvent<PlayerDataMessage> {};

    static Ref<MyNetworkManager> Instance();

    Delegate<const std::string&> OnPlayerAdded, OnPlayerDisconnected; // argument: the player's identifier

    // Players, in the order in which they joined
    Ref<PlayerData> GetPlayerData(const std::string& guid, bool createIfNull = false);
    bool HasPlayer(const std::string& playerGuid) const { return m_PlayerData.contains(playerGuid); }
    std::vector<Ref<PlayerData>> GetPlayers(bool includeAI, bool includeDisconnected) const;
    std::vector<Ref<PlayerData>> GetIngamePlayers() const; // participants, including AI players and, during a game, disconnected ones

    // Host
    bool SignInPlayersEnabled() const { return m_SignInPlayersEnabled; }
    void SetSignInPlayersEnabled(bool enabled); // disabling it decides who plays: all connected phones and AI players
    int RemainingPlayerCountToPause = -1;       // the game pauses when at most this many phones are connected. −1: never; −2: never, and
                                                // the celebration is running
    void KeepPlacesOfLostPhones();              // call it when a game begins, after disabling sign-in
    void BeginServer(bool loadScene);
    void ShutdownServer();
    void AddAIPlayer();
    void RemoveAIPlayer(); // the last one that was added
    void RemoveDisconnectedAndAIPlayers();
    void PhotoChangedForPlayer(const std::string& guid, const std::vector<uint8_t>& photoData);
    void OweStars(const std::string& guid, int stars); // for a phone that is not connected: it gets them when it reconnects
    void DisconnectClient(const std::string& guid);
    bool MaySend(const std::string& guid, int16_t type) const; // until it is accepted, a phone may only introduce itself

    // The address for phones, and the television's own Wi-Fi hotspot for places without Wi-Fi. When the address changes, phones have to
    // join again.
    struct ServerIPConfigChanged : BRBaseEvent {
        std::string IPAddress;
        QZ5Hotspot::WifiInfo WifiInfo;
    };
    bool StartQZ5Hotspot();
    void StopQZ5Hotspot();
    bool IsQZ5HotspotRunning() const { return m_HotspotRunning; }
    const QZ5Hotspot::WifiInfo& HotspotInfo() const { return m_HotspotInfo; }
    const std::string& CurrentIpAddress() const // at which phones can join
    {
        return !pageAddress.empty() ? pageAddress : m_IsUsingHotspot ? m_HotspotInfo.IPAddress : networkAddress;
    }
    Routine RestartWithBind(bool enableHotspot, QZ5Hotspot::WifiInfo info);

    // Starting a loaded level
    bool NeedToShowReadyButton() const;
    void StartGame(bool isPracticeMode, const std::string& loadID = {}); // without a loadID: whichever level is loaded

    // Phone
    Delegate<const std::string&> OnInitialPlayerDataReceived; // the host has accepted this phone; argument: its player's identifier
    Delegate<const std::string&> OnClientDisconnected;        // argument: the reason, "user" or "timeout"
    void BeginClient(const std::string& ipAddress);
    void ForceReconnect(); // to the last host
    void ForceDisconnect(bool forceRaiseDisconnectEvent, bool deliberate);
    void CheckClientConnections(); // for the next 3 s, disconnects as soon as the connection reports an error
    bool CanDisconnect() const { return m_ConnectingToServer || IsClientConnected(); }
    bool IsConnectingToServer() const { return m_ConnectingToServer; }
    bool WasRefused() const { return m_WasRefused; } // the last host answered, but had no free place
    const std::string& LastServerAddress() const { return m_LastServerAddress; }
    const std::string& LocalGuid() const; // identifies this phone's player on the current host
    Ref<PlayerData> LocalPlayerData();
    void BeginMockupClient(); // shows the phone's scenes without a host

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
    static void PrintToTerminal(const std::string& text); // and to log.txt
    void PrintAddress() const;
    static void SendAnalytics(const std::string& event, const std::string& guid, Json::Map data = {});
    Routine WatchAddress();
    void UpdateNewConnections();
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
    void RemoveOldestOtherPlayer();
    void CleanupClientConnection(bool goesForGood = false);

    static inline Ref<MyNetworkManager> m_Instance;

    struct FormerPlayer {
        double Since = 0; // real time
        int32_t JoinNumber = 0;
        int32_t AvatarId = PlayerData::NO_AVATAR_ID;
        std::vector<EAvatarPropId> Props;
        std::vector<uint8_t> Photo;
    };

    struct Owner {
        std::string Secret;
        std::string Address; // from which its phone last joined
        int StarsOwed = 0;
    };

    std::map<std::string, Ref<PlayerData>> m_PlayerData;
    std::map<std::string, FormerPlayer> m_FormerPlayers;     // players who left recently, by identifier
    std::map<ConnectionPtr, double> m_NewConnections;        // connections without a player, and the time when each is closed
    std::vector<PlayerIntroductionEvent> m_EarlyPhones;      // introductions received while the television was starting
    std::map<std::string, Owner> m_Owners;                   // for each identifier, the phone that used it first
    std::map<std::string, PlayerIntroductionEvent> m_Claims; // other phones with the same identifier, waiting in case the first is lost
    bool m_SignInPlayersEnabled = false;
    float m_BackgroundDisconnectionDelay = 5; // seconds
    bool m_WaitingForPlayersAreReady = false; // the level begins when a player confirms

    QZ5Hotspot m_Hotspot;
    QZ5Hotspot::WifiInfo m_HotspotInfo; // as of the server's last restart
    bool m_HotspotRunning = false, m_IsUsingHotspot = false;
    RoutineHandle m_RestartServerCR;

    std::string m_LastServerAddress, m_Secret, m_GivenGuid; // the secret and the identifier were sent by that host
    bool m_ConnectingToServer = false;
    bool m_AwaitsAnswer = false, m_WasRefused = false; // whether the introduction is still unanswered, or was refused
    RoutineHandle m_BeginClientCoroutine;
    double m_LastConnectionCheckStartTimestamp = 0;

    CLASS(MyNetworkManager, NetworkManager, m_BackgroundDisconnectionDelay)
};
