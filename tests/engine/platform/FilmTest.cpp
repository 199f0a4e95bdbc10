#include "../core/Fixture.h"
#include "engine/platform/CameraTexture.h"
#include "engine/platform/Installation.h"
#include "engine/platform/VideoPlayer.h"
#include <filesystem>
#include <unistd.h>

using namespace engine;

namespace {
struct Films : CoreTest {
    const std::string folder = (std::filesystem::temp_directory_path() / ("bananas films " + std::to_string(getpid()))).string();

    // Five frames at ten per second, from black to white, in the simplest film format.
    Films()
    {
        std::string film = "YUV4MPEG2 W64 H48 F10:1 Ip A1:1 C420jpeg\n";
        for (int frame = 0; frame < 5; ++frame) {
            film += "FRAME\n" + std::string(64 * 48, static_cast<char>(frame * 60)) + std::string(32 * 24 * 2, '\x80');
            if (frame == 1)
                WriteFileAtomically(folder + "/short.y4m", film);
        }
        WriteFileAtomically(folder + "/film.y4m", film);
        WriteFileAtomically(folder + "/text.y4m", "Dear diary, today I filmed nothing.\n");
    }
    ~Films() override { std::filesystem::remove_all(folder); }

    Ref<VideoPlayer> Player(const std::string& file)
    {
        auto player = New<SceneObject>("Film")->Add<VideoPlayer>();
        player->path = folder + "/" + file;
        player->sendsFrames = true;
        player->onFrame.Add([](VideoPlayer&, int64_t frame) { heard += std::to_string(frame); });
        return player;
    }
    void Watch(double seconds) { Run(static_cast<int>(std::ceil(seconds * 60))); }
};
}

TEST_F(Films, VideoStartsAtOncePausesAndPlaysInRealTime)
{
    auto player = Player("film.y4m");
    player->Play();
    Run();
    EXPECT_EQ(Heard(), "0") << "with a simulated clock, the first frame must not depend on how busy the machine is";
    player->Pause();
    Watch(.5);
    EXPECT_EQ(Heard(), "");
    Time::scale = 0; // films run in real time
    player->Play();
    Watch(.8);
    EXPECT_EQ(Heard(), "1234");
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_GT(player->Picture()->Read().Pixel(5, 5).r, .8f);

    player->Play(); // the same film again, then another one
    Watch(1);
    EXPECT_EQ(Heard(), "01234");
    player->path = folder + "/short.y4m";
    player->Play();
    Watch(.5);
    EXPECT_EQ(Heard(), "01");
}

TEST_F(Films, VideoRestartsAndLoops)
{
    auto player = Player("film.y4m");
    player->Play();
    Watch(.25);
    EXPECT_EQ(Heard(), "012");
    player->loop = true;
    player->Play();
    Watch(1.4);
    EXPECT_NE(heard.find("012340123"), std::string::npos) << heard;
    EXPECT_LT(player->Time(), .5);
}

TEST_F(Films, UnplayableVideoIsLoggedOnce)
{
    for (const char* file : {"missing.y4m", "text.y4m"}) {
        auto player = Player(file);
        player->Play();
        Run();
        EXPECT_TRUE(player->HasFailed()) << file;
    }
    Watch(.1);
    EXPECT_EQ(errors.size(), 2u);
    EXPECT_EQ(Heard(), "");
}

TEST_F(Films, ImageFileReplacesCamera)
{
    Bitmap portrait(80, 40, {1, 0, 0, 1});
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 80; ++x)
            std::memcpy(portrait.At(x, y), "\x00\x00\xff\xff", 4); // blue above, red below
    const Bytes png = portrait.ToPng();
    WriteFileAtomically(folder + "/portrait.png", {reinterpret_cast<const char*>(png.data()), png.size()});

    CameraTexture::SetSource(folder + "/portrait.png,90,mirrored");
    ASSERT_EQ(CameraTexture::Devices().size(), 1u);
    auto camera = New<CameraTexture>("", 40, 40, 30);
    EXPECT_EQ(camera->width, 16); // the camera's real size is not known yet
    camera->Play();
    Run();
    ASSERT_EQ(camera->width, 40);
    EXPECT_EQ(camera->rotationAngle, 90);
    EXPECT_TRUE(camera->verticallyMirrored);
    // The image is rotated by 90 degrees, so blue is at one side.
    const Color left = camera->Pixels().Pixel(2, 20), right = camera->Pixels().Pixel(37, 20);
    EXPECT_NE(left.b > .5f, right.b > .5f);
    camera->Stop();
    CameraTexture::SetSource("");
    Destroy(camera);
}

// A photo as phones store it: large, in landscape format, with a note that its top is on the left.
TEST_F(Films, CameraShowsPhotoUpright)
{
    Bitmap lying(4200, 60, {1, 0, 0, 1});
    for (int y = 0; y < lying.height; ++y)
        for (int x = 0; x < lying.width / 2; ++x)
            std::memcpy(lying.At(x, y), "\x00\x00\xff\xff", 4);
    const Bytes jpeg = lying.ToJpeg();
    std::string file(jpeg.begin(), jpeg.end());
    using namespace std::string_literals;
    file.insert(2, "\377\341\0\42Exif\0\0II*\0\10\0\0\0\1\0\22\1\3\0\1\0\0\0\6\0\0\0\0\0\0\0"s);
    WriteFileAtomically(folder + "/photo.jpg", file);

    CameraTexture::SetSource(folder + "/photo.jpg");
    auto camera = New<CameraTexture>("", 40, 40, 30);
    camera->Play();
    Run();
    const Bitmap seen = camera->Pixels();
    ASSERT_EQ(seen.width, 40);
    EXPECT_GT(seen.Pixel(20, 5).b, .5f);
    EXPECT_GT(seen.Pixel(20, 35).r, .5f);
    camera->Stop();
    CameraTexture::SetSource("");
    Destroy(camera);
}
