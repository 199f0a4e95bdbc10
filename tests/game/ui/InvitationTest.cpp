#include "engine/data/Resources.h"
#include "engine/ui/Canvas.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "tests/engine/render/Pictures.h"
#include <fstream>
#include <unistd.h>

// Reads the code in the television's image as the cameras of players' phones do.
static std::string ReadCode(const Bitmap& picture)
{
    const std::string file = testing::TempDir() + "/code " + std::to_string(getpid()) + ".png";
    const Bytes png = picture.ToPng();
    std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(png.data()), png.size());
    const std::unique_ptr<FILE, decltype(&pclose)> reader(popen(("zbarimg -q --raw '" + file + "' 2>/dev/null").c_str(), "r"), pclose);
    char line[200] = "";
    return std::fgets(line, sizeof line, reader.get()) ? std::string(line) : "no code";
}

struct InvitationTest : PictureTest {
    double now = 0;
    Ref<MyNetworkManager> manager;
    Ref<SceneObject> canvas;

    void SetUp() override
    {
        PictureTest::SetUp();
        Time::SetSource([this] { return now += .1; });
        const Ref<SceneObject> network = New<SceneObject>("Network");
        network->Add<GubboNetworking>();
        manager = network->Add<MyNetworkManager>();
        manager->SetEnabled(false); // nobody joins
        canvas = New<SceneObject>("Canvas");
        canvas->Add<Rectangle>();
        canvas->Add<Canvas>();
    }
    void TearDown() override
    {
        Display::resolution = {0, 0};
        PictureTest::TearDown();
        Time::SetSource(nullptr);
    }
    Ref<SceneObject> Show()
    {
        const Ref<SceneObject> invitation = Instantiate(Resources::Load<SceneObject>("ui/Address"), canvas->transform());
        invitation->transform().SetLocalScale(Vector3(.8f)); // as in the help, where the invitation is smallest
        return invitation;
    }
};

TEST_F(InvitationTest, InvitationCodeScansAsTelevisionAddress)
{
    Show();
    for (const Vector2& size : {Vector2(640, 360), Vector2(1920, 1080)})
        for (const char* address : {"192.168.178.142:25100", "10.0.0.5:25100"}) {
            manager->pageAddress = address;
            Display::resolution = size;
            for (int frame = 0; frame < 15; ++frame) // the invitation checks the address every second
                Frame::Run();
            EXPECT_EQ(ReadCode(Display::Screenshot()), std::string("http://") + address + "\n") << "at " << size.x << " pixels";
        }
}

// The menu and the help create the invitation in the middle of a frame.
TEST_F(InvitationTest, InvitationCodeIsCompleteInFirstFrame)
{
    manager->pageAddress = "10.0.0.5:25100";
    Display::resolution = {1920, 1080};
    canvas->Get<Canvas>()->CallLater(0, [this] { Show(); });
    for (int frame = 0; frame < 5 && canvas->transform().ChildCount() == 0; ++frame)
        Frame::Run();
    EXPECT_EQ(ReadCode(Display::Screenshot()), "http://10.0.0.5:25100\n");
}

TEST_F(InvitationTest, InvitationCodeAppearsOnlyWithNetwork)
{
    const auto look = [this](const std::string& address) {
        manager->networkAddress = address;
        manager->pageAddress = address + ":25100";
        for (int frame = 0; frame < 15; ++frame)
            Frame::Run();
        return ReadCode(Display::Screenshot());
    };
    Display::resolution = {1920, 1080};
    Show();
    EXPECT_EQ(look("127.0.0.1"), "no code") << "phones cannot open a loopback address";
    EXPECT_EQ(look("10.0.0.5"), "http://10.0.0.5:25100\n");
}

TEST_F(InvitationTest, InvitationDestroysItsCodes)
{
    size_t objects[2];
    for (size_t& count : objects) {
        const Ref<SceneObject> invitation = Show();
        for (const char* address : {"10.0.0.5:25100", "10.0.0.6:25100"}) {
            manager->pageAddress = address;
            for (int frame = 0; frame < 15; ++frame)
                Frame::Run();
        }
        Destroy(invitation);
        Frame::Run();
        count = Object::Count();
    }
    EXPECT_EQ(objects[0], objects[1]);
}
