#include "engine/platform/Device.h"
#include "game/net/ClientPrefs.h"
#include "game/ui/phone/GubboClientUI.h"
#include "tests/game/net/NetTest.h"

struct PhoneScreenTest : NetTest {
    const ClientPrefs before = ClientPrefs::Instance();
    Ref<SceneObject> phone;
    GubboClientUI* screen = nullptr;

    PhoneScreenTest() : NetTest(Role::Phone) {}
    ~PhoneScreenTest() override
    {
        manager->ForceDisconnect(false, true);
        ClientPrefs::Instance() = before;
    }
    void Start(bool hasRunOnce)
    {
        ClientPrefs::Instance() = ClientPrefs();
        ClientPrefs::Instance().Guid = "me";
        ClientPrefs::Instance().InitUnlockedItems();
        ClientPrefs::Instance().HasRunOnce = hasRunOnce;
        phone = Instantiate(Resources::Load<SceneObject>("phone/Phone"));
        screen = phone->InChildren<GubboClientUI>().Get();
        Run(2);
    }
    Ref<SceneObject> Shown(std::string_view name) const // or none
    {
        Ref<SceneObject> found;
        phone->Walk(false, [&](SceneObject& at) { return !(found = at.name == name ? &at : nullptr); });
        return found;
    }
    void Press(std::string_view name) { Shown(name)->Get<Button>()->onClick(); }
};

TEST_F(PhoneScreenTest, TheFirstStartExplainsAndThenSearches)
{
    Start(false);
    EXPECT_FALSE(Shown("Settings") || Shown("Stars") || Shown("Back"));
    Press("Begin");
    EXPECT_TRUE(Shown("Settings") && Shown("Stars") && Shown("Searching"));
    EXPECT_TRUE(ClientPrefs::Instance().HasRunOnce);
}
