#pragma once
#include "game/foundation/BRTimeManager.h"
#include "game/net/GubboNetworking.h"
#include "game/net/MyNetworkManager.h"
#include "Role.h"
#include "tests/game/Fixture.h"
#include <chrono>
#include <thread>

// The game's networking in one role; a test plays the other side.
struct NetTest : GameTest {
    const Role role;
    Ref<MyNetworkManager> manager;
    Ref<GubboNetworking> networking;

    explicit NetTest(const char* values) : role(values)
    {
        New<SceneObject>("Time")->Add<BRTimeManager>();
        const Ref<SceneObject> avatars = &SceneObject::MakeSilent("Avatars");
        const Ref<AvatarDistributor> distributor = avatars->Add<AvatarDistributor>();
        for (const char* color : {"Blue", "Purple", "Orange", "Green"})
            FindField(*distributor, "m_avatars")
                .As<std::vector<Ref<AvatarInfo>>>()
                .push_back(Resources::Load<AvatarInfo>(std::string("Avatars/") + color));
        Wake(*avatars);
        networking = New<SceneObject>("Networking")->Add<GubboNetworking>();
        manager = New<SceneObject>("Manager")->Add<MyNetworkManager>();
        manager->networkPort = 0;
        Run();
    }
    ~NetTest() override { NetworkSender::UnregisterAll(); }

    // Frames go as fast as the network allows.
    bool Until(const std::function<bool()>& isTrue, int frames = 300)
    {
        for (int i = 0; i < frames && !isTrue(); ++i) {
            Run();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return isTrue();
    }
    void Settle()
    {
        Until([] { return false; }, 10);
    }
};
