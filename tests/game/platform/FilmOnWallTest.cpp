#include "engine/platform/Device.h"
#include "game/platform/ServerVideoPlayer.h"
#include "tests/game/Fixture.h"
#include <filesystem>
#include <fstream>

using FilmOnWallTest = GameTest;

TEST_F(FilmOnWallTest, LoopingVideoCallsBackInEveryRound)
{
    const std::string before = std::exchange(Device::streamingFolder, std::filesystem::temp_directory_path());
    const std::string name = "wall " + Random::NewGuid() + ".y4m";
    std::string film = "YUV4MPEG2 W16 H16 F10:1 Ip A1:1 C420jpeg\n";
    for (int i = 0; i < 10; ++i)
        film += "FRAME\n" + std::string(16 * 16 * 3 / 2, '\x80');
    std::ofstream(Device::streamingFolder + "/" + name, std::ios::binary) << film;

    const auto picture = New<SceneObject>("Wall")->Add<RawImage>();
    SceneObject& holder = SceneObject::MakeDormant("Player");
    const auto player = holder.Add<ServerVideoPlayer>();
    FindField(*player, "m_RawImage").As<Ref<RawImage>>() = picture;
    Wake(holder);
    EXPECT_FALSE(picture->IsEnabled());
    player->InitializeVideo();
    const ServerVideoPlayer::TimerCallback middle = [](float, float) { heard += "middle "; };
    player->AddVideoTimerCallback(.5f, middle);
    player->AddVideoEndedCallback([] { heard += "end "; });
    player->PlayVideo(name, true);
    RunSeconds(2.5);
    EXPECT_TRUE(picture->IsEnabled() && picture->texture);
    EXPECT_EQ(Heard(), "middle end middle end ");

    player->RemoveVideoTimerCallback(middle);
    player->StopVideo();
    Run(2);
    EXPECT_FALSE(picture->IsEnabled());
    EXPECT_EQ(Heard(), "end ");

    player->PlayVideo(name, true);
    player->StopVideo(); // before it was ready
    Run(30);
    EXPECT_FALSE(picture->IsEnabled());
    EXPECT_EQ(holder.GetAll<VideoPlayer>().size(), 1) << "each further player would cost another thread";
    std::filesystem::remove(Device::streamingFolder + "/" + name);
    Device::streamingFolder = before;
}
