#include "Clothes.h"
#include "engine/core/Frame.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Display.h"
#include "game/debug/LevelRun.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/session/hub/WrapFigures.h"
#include "game/session/hub/WrapGameState.h"
#include "game/session/ServerPrefs.h"
#include "Strip.h"

using namespace engine;

static double playersNow = 0;

static void PlayUntil(double moment)
{
    Display::draws = false;
    for (; playersNow < moment; playersNow += 1 / 60.)
        Frame::Run();
    Display::draws = true;
    for (int i = 0; i < 2; ++i) // the first frame compiles shaders
        Frame::Run();
    sheets::Save(Format("couch {0:0.00}", moment), Display::Screenshot());
}

static Ref<MyNetworkManager> OpenLivingRoom()
{
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    Display::quality = Display::Quality::Full;
    Mesh::levelOfDetail = 1; // highest quality, however slow this machine is
    Time::SetSource([] { return playersNow; });
    const Ref<SceneObject> network = New<SceneObject>("Network");
    network->Add<GubboNetworking>();
    const Ref<MyNetworkManager> manager = network->Add<MyNetworkManager>();
    manager->SetEnabled(false); // nobody joins by phone
    network->SurviveScenes();
    for (const char* lasting : {"Time", "Avatars", "Apes", "Flow", "Menu", "Dialogs", "Developers"})
        Instantiate(Resources::Load<SceneObject>(std::string("persistent/") + lasting))->SurviveScenes();
    ServerPrefs::Instance().IntroSlidesShown = true;
    PreparedScene::Read("Wrap_server")->Enter();
    while (!Find<ServerPlayerManager>())
        Frame::Run();
    Frame::Run();
    return manager;
}

// Four players drop onto the couch one after the other, wearing their items. One rocks on its seat.
SHEET("couch")
{
    const Ref<MyNetworkManager> manager = OpenLivingRoom();
    Find<WrapGameState>()->ChangeState(WrapGameState::EWrapGameState::WAITING_FOR_PLAYERS);
    for (const auto& worn : sheets::clothes) {
        manager->AddAIPlayer();
        const Ref<ServerPlayer> player = Find<ServerPlayerManager>()->Players().back();
        player->SetProps(worn);
        PlayUntil(playersNow + .3);
    }
    PlayUntil(playersNow + 1);
    PlayUntil(playersNow + 2);
    for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
        player->OnPlayerButtonDownEvent(8);
    PlayUntil(playersNow + .15);
    PlayUntil(playersNow + .3);
    for (int i = 0; i < 6; ++i) // their idle animations
        PlayUntil(playersNow + 3.4);
    Time::SetSource(nullptr);
}

// The characters that look in while players are missing.
SHEET("visitors")
{
    const Ref<MyNetworkManager> manager = OpenLivingRoom();
    Find<WrapGameState>()->ChangeState(WrapGameState::EWrapGameState::WAITING_FOR_PLAYERS);
    manager->AddAIPlayer();
    const Ref<Animator> mascot = Find<WrapDummyGubbo>()->object->InChildren<Animator>(true);
    const Ref<WrapOrangutan> orangutan = Find<WrapOrangutan>(true);
    Display::draws = false;
    for (; !mascot->object->IsActive(); playersNow += 1 / 60.)
        Frame::Run();
    for (int i = 1; i <= 5; ++i) {
        mascot->SetTrigger("PopUp_" + std::to_string(i));
        orangutan->object->Get<Animator>()->SetTrigger("PopIn_" + std::to_string(1 + i % 2));
        orangutan->SetMeshesEnabled(true);
        PlayUntil(playersNow + .5 + i * .1);
    }
    Time::SetSource(nullptr);
}

// How a session on the board ends: the winner appears last, with a trophy.
SHEET("celebration")
{
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    Display::quality = Display::Quality::Full;
    Mesh::levelOfDetail = 1;
    LevelRun evening("Board", FlowManager::PlayModeSetup{.Mode = FlowManager::EPlayMode::BOARD_GAME});
    Instantiate(Resources::Load<SceneObject>("persistent/Dialogs"))->SurviveScenes();
    constexpr std::array stars{5, 2, 9, 7}; // the third one wears a large hat
    for (int i = 0; i < std::ssize(stars); ++i) {
        const Ref<PlayerData> player = MyNetworkManager::Instance()->GetPlayerData(LevelRun::Guid(i), true);
        player->IsAI = i % 2; // a human player has to press the button
        player->SetStarsCount(stars[i]);
        player->SetAvatarPhoto(player->Avatar()->DefaultPhoto);
    }
    FlowManager::Instance()->RestartGame(true);
    const auto isCelebrated = [] {
        const Ref<WrapGameState> room = Find<WrapGameState>();
        return room && room->IsInState(WrapGameState::EWrapGameState::CELEBRATION);
    };
    while (!isCelebrated())
        evening.RunUntil(evening.Played() + .1);
    const double begin = evening.Played();
    for (const double moment : {3., 4.4, 4.9, 5.6, 6.2, 7., 8., 11.5}) {
        Display::draws = false;
        evening.RunUntil(begin + moment - .1);
        for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
            if (!player->playerData->IsAI)
                sheets::Dress(*player);
        evening.RunUntil(begin + moment);
        Display::draws = true;
        evening.RunUntil(begin + moment + 1 / 60.);
        sheets::Save(Format("celebration {0:0.0}", moment), Display::Screenshot());
    }
}
