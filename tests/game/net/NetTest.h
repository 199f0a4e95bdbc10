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
        const Ref<SceneObject> avatars = &SceneObject::MakeDormant("Avatars");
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

    // Runs frames as fast as the network allows. On a busy machine, the network may need more than `frames` frames; the game's clock then
    // stops and waits for it.
    bool Until(const std::function<bool()>& isTrue, int frames = 300)
    {
        using Clock = std::chrono::steady_clock;
        const auto end = Clock::now() + std::chrono::seconds(20); // a phone whose disconnect message is lost times out after eight
        for (int i = 0; !isTrue(); ++i) {
            if (i >= frames && Clock::now() > end)
                return false;
            Run(1, i < frames ? 1 / 60. : 0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    // Waits a little, so that messages that should not arrive would have time to do so.
    void Settle()
    {
        for (int i = 0; i < 10; ++i) {
            Run();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
};
