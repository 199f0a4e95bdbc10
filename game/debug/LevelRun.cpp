#include "LevelRun.h"
#include "engine/core/Frame.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/platform/Program.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/net/ServersideClientStateManager.h"

FlowManager::PlayModeSetup LevelRun::Only(const std::string& level, ETheme theme)
{
    if (!EnabledGames::Instance()->GetGameByLevelName(level).IsValid())
        throw Error("there is no level " + level + " in the catalogue, Rules/EnabledGames");
    const Ref<GamePack> pack = New<GamePack>();
    const auto config = Shared<MinigameConfig>::Make(level, theme);
    config->InstructionWithoutReady = true; // there is no player who could press "ready"
    pack->AddMiniGame(config);
    return {.Mode = FlowManager::EPlayMode::GAMEPACK, .Pack = pack};
}

LevelRun::LevelRun(std::string level, ETheme theme, uint64_t seed, Seats seats) : LevelRun(level, Only(level, theme), seed, seats) {}

LevelRun::LevelRun(std::string level, FlowManager::PlayModeSetup session, uint64_t seed, Seats seats) : m_Level(std::move(level))
{
    Display::draws = false; // callers that need images switch it on
    Program::port = 0;
    Random::Seed(seed);
    Time::SetSource([] { return m_Now; });
    PreparedScene::secondsPerFrame = Infinity; // the same result each time, however busy the machine is
    const Ref<SceneObject> network = New<SceneObject>("Network");
    network->Add<GubboNetworking>();
    const Ref<MyNetworkManager> manager = network->Add<MyNetworkManager>();
    network->SurviveScenes();
    for (const char* lasting : {"Time", "Avatars", "Apes", "Flow", "Menu", "Developers"})
        Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting))->SurviveScenes();
    Instantiate(Resources::Load<SceneObject>("FontManager"))->SurviveScenes();
    Advance(.1);            // the network manager opens its port
    manager->CancelCalls(); // otherwise it would load the living room
    manager->SetSignInPlayersEnabled(false);
    for (int i = 0; i < 4; ++i) { // as if each player had joined and dressed
        const Ref<PlayerData> player = manager->GetPlayerData(Guid(i), true);
        player->InGame = true;
        player->IsAI = seats[i] == Who::AI;
        player->SetIsDisconnected(seats[i] == Who::LostPhone);
        player->SetAvatarId(i);
        GubboNetworking::Instance()->ClientStatesManager()->AddState(player->Guid, Shared<GubboClientState>::Make());
    }
    FlowManager::Instance()->StartMode(session);
    constexpr double tooLong = 60;
    while (!IsRunning())
        if (Advance(.1); m_Now > tooLong)
            throw Error(Format("the level {0} has not started within {1} s", m_Level, tooLong));
    m_Start = m_Now;
}

bool LevelRun::IsRunning() const
{
    const Ref<SceneLoader> loader = SceneLoader::Instance();
    return loader->CurrentGameIsRunning() && loader->CurrentGame() && loader->CurrentGame()->Name == m_Level;
}

void LevelRun::RunUntil(double played)
{
    if (played > Played())
        Advance(played - Played());
}

void LevelRun::Advance(double seconds)
{
    for (const double end = m_Now + seconds; m_Now < end; m_Now += 1 / 60.)
        Frame::Run();
}
