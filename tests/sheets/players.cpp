#include "engine/core/Frame.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Display.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/session/hub/WrapFigures.h"
#include "game/session/hub/WrapGameState.h"
#include "game/session/ServerPrefs.h"
#include "Sheet.h"
#include <fstream>

using namespace engine;

static double playersNow = 0;

static void PlayUntil(double moment)
{
    Display::draws = false;
    for (; playersNow < moment; playersNow += 1 / 60.)
        Frame::Run();
    Display::draws = true;
    for (int i = 0; i < 2; ++i) // the first picture compiles shaders
        Frame::Run();
    const auto png = Display::Screenshot().ToPng();
    std::ofstream(sheets::File(Format("couch {0:0.00}.png", moment)), std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), png.size());
}

static Ref<MyNetworkManager> OpenLivingRoom()
{
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    Display::quality = Display::Quality::Full;
    Mesh::fineness = 1; // however slow this machine draws
    Time::Drive([] { return playersNow; });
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

// Four drop onto the couch, one after the other, in what they wear; one rocks on its seat.
SHEET("couch")
{
    const Ref<MyNetworkManager> manager = OpenLivingRoom();
    Find<WrapGameState>()->ChangeState(WrapGameState::EWrapGameState::WAITING_FOR_PLAYERS);
    const std::vector<std::vector<EAvatarPropId>> worn{{EAvatarPropId::HEAD_OBJECT_BASEBALLCAP, EAvatarPropId::ACC_OBJECT_STARSHADES},
                                                       {EAvatarPropId::ACC_OBJECT_HEADPHONES, EAvatarPropId::FEET_OBJECT_BUNNYSLIPPERS},
                                                       {EAvatarPropId::HEAD_OBJECT_PIRATEHAT, EAvatarPropId::ACC_OBJECT_EYEPATCH},
                                                       {EAvatarPropId::HEAD_OBJECT_TIARA, EAvatarPropId::FEET_OBJECT_SOCKS}};
    for (size_t i = 0; i < worn.size(); ++i) {
        manager->AddAIPlayer();
        const Ref<ServerPlayer> player = Find<ServerPlayerManager>()->Players().back();
        player->SetProps(worn[i]);
        PlayUntil(playersNow + .3);
    }
    PlayUntil(playersNow + 1);
    PlayUntil(playersNow + 2);
    for (const Ref<ServerPlayer>& player : Find<ServerPlayerManager>()->Players())
        player->OnPlayerButtonDownEvent(8);
    PlayUntil(playersNow + .15);
    PlayUntil(playersNow + .3);
    for (int i = 0; i < 6; ++i) // what they do while nothing happens
        PlayUntil(playersNow + 3.4);
    Time::Drive(nullptr);
}

// Who looks in while players are missing.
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
    Time::Drive(nullptr);
}

// Two share the second place; the winner comes last, with a trophy.
SHEET("celebration")
{
    const Ref<MyNetworkManager> manager = OpenLivingRoom();
    const Ref<FlowManager> flow = FlowManager::Instance();
    flow->StartMode({.Mode = FlowManager::EPlayMode::BOARD_GAME});
    flow->AwaitingCelebration.SessionFinished = true; // they wait to be called in
    for (const int place : {2, 1, 3, 2}) {
        manager->AddAIPlayer();
        const Ref<ServerPlayer> player = Find<ServerPlayerManager>()->Players().back();
        player->playerData->IsAI = false; // somebody has to press the button
        player->playerData->PositionInLastSession = place;
        player->SetProps({place == 1 ? EAvatarPropId::HEAD_OBJECT_TIARA : EAvatarPropId::HEAD_OBJECT_BASEBALLCAP});
    }
    SceneLoader::StartGameEvent start;
    start.LevelId = Find<SceneContext>()->LevelId();
    BREvents::Raise(start);
    const double begin = playersNow;
    for (const double moment : {3., 4.4, 4.9, 5.6, 6.2, 7., 8., 11.5})
        PlayUntil(begin + moment);
    Time::Drive(nullptr);
}
