#include "engine/data/Resources.h"
#include "engine/ui/Canvas.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "tests/engine/render/Pictures.h"
#include <fstream>

// Reads the television's picture as the cameras of players' phones do.
static std::string ReadCode(const Bitmap& picture)
{
    const std::string file = testing::TempDir() + "/code.png";
    const Bytes png = picture.ToPng();
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.size());
    const std::unique_ptr<FILE, decltype(&pclose)> reader(popen(("zbarimg -q --raw " + file + " 2>/dev/null").c_str(), "r"), pclose);
    char line[200] = "";
    return std::fgets(line, sizeof line, reader.get()) ? std::string(line) : "no code";
}

TEST_F(PictureTest, PhonesCamerasReadTheWayToTheTelevision)
{
    double now = 0;
    Time::Drive([&] { return now += .1; });
    const Ref<SceneObject> network = New<SceneObject>("Network");
    network->Add<GubboNetworking>();
    const Ref<MyNetworkManager> manager = network->Add<MyNetworkManager>();
    manager->SetEnabled(false); // nobody joins
    const Ref<SceneObject> canvas = New<SceneObject>("Canvas");
    canvas->Add<Rectangle>();
    canvas->Add<Canvas>();
    const Ref<SceneObject> invitation = Instantiate(Resources::Load<SceneObject>("ui/Address"), canvas->transform());
    invitation->transform().SetLocalScale(Vector3(.8f)); // as in the first steps, where it is smallest
    for (const Vector2& size : {Vector2(640, 360), Vector2(1920, 1080)})
        for (const char* address : {"192.168.178.142:25100", "10.0.0.5:25100"}) {
            manager->pageAddress = address;
            Display::resolution = size;
            for (int frame = 0; frame < 15; ++frame) // it looks for another address every second
                Frame::Run();
            EXPECT_EQ(ReadCode(Display::Screenshot()), std::string("http://") + address + "\n") << "at " << size.x << " pixels";
        }
    Display::resolution = {0, 0};
    Time::Drive(nullptr);
}
