#include "game/minigames/launch/swhunter/SwHunter.h"
#include "game/minigames/launch/swhunter/SwHunterLevelObjects.h"
#include "game/minigames/launch/SwingRing.h"
#include "game/ui/host/AnnouncementPlate.h"
#include "SwingTest.h"

struct SwHunterTest : SwingLevelTest {
    explicit SwHunterTest(const std::string& guids = "abcd", ETheme world = ETheme::JUNGLE) : SwingLevelTest("SwHunter", guids, world) {}

    std::string With(bool beehive)
    {
        for (const Ref<ServerPlayer>& player : players->Players())
            if (player->HasAnyItem() == beehive)
                return player->Guid();
        return "";
    }
};

TEST_F(SwHunterTest, TouchedPlayerGetsBeehiveAndKeepsItBriefly)
{
    const std::string holder = With(true), victim = With(false);
    EXPECT_EQ(Phone(holder).GameSpecificParam, GubboClientState::GOTBEEHIVE);
    RunSeconds(1);
    const Vector3 place = Ape(victim).MovableRoot()->Position();
    Drop(Ape(holder), place + Up * .5f);
    ASSERT_TRUE(Until([&] { return Ape(victim).HasAnyItem(); })) << "a player must get the beehive even before their first press";
    EXPECT_FALSE(Ape(holder).HasAnyItem());
    EXPECT_EQ(Phone(victim).GameSpecificParam, GubboClientState::GOTBEEHIVE);
    EXPECT_EQ(Phone(holder).GameSpecificParam, GubboClientState::NONE);
    Drop(Ape(holder), Ape(victim).MovableRoot()->Position());
    RunSeconds(.5);
    EXPECT_TRUE(Ape(victim).HasAnyItem());
}

TEST_F(SwHunterTest, IdlePlayersDropToGroundAndCanStillSwing)
{
    const std::vector<std::string> all{"a", "b", "c", "d"};
    const auto isLying = [&](const std::string& guid) { return Ape(guid).MovableRoot()->Position().y < 1; };
    EXPECT_TRUE(Until([&] { return std::ranges::all_of(all, isLying); })) << "players who do not press must lie on the ground";
    Catch("b");
}

TEST_F(SwHunterTest, HoldPromptStaysUntilPlayerHolds)
{
    const auto press = [&](float seconds) {
        Press("a");
        RunSeconds(seconds);
        Release("a");
        RunSeconds(.3);
    };
    for (int i = 0; i < 3; ++i)
        press(.2);
    EXPECT_TRUE(HasSign(Ape("a")));
    press(.4);
    EXPECT_FALSE(HasSign(Ape("a")));
    press(.2);
    EXPECT_FALSE(HasSign(Ape("a")));
    EXPECT_TRUE(HasSign(Ape("b"))) << "player b must still be told to hold";
}

TEST_F(SwHunterTest, PlayersOnSameSlingHangAtDifferentDistances)
{
    Catch("a");
    const Vector3 sling = Ape("a").CurrentSling()->transform().Position();
    for (const char* guid : {"a", "b"})
        Drop(Ape(guid), sling + Vector3(.8f, .4f, 0));
    Press("a"), Press("b");
    RunSeconds(1.5);
    ASSERT_TRUE(Ape("a").CurrentSling() && Ape("a").CurrentSling() == Ape("b").CurrentSling());
    const auto reach = [&](const char* guid) { return glm::distance(Ape(guid).SpineBody()->Position(), sling); };
    EXPECT_GT(std::abs(reach("a") - reach("b")), .25f);
}

TEST_F(SwHunterTest, IceCubeLeavesFallingPlayersFaceFree)
{
    SwingPlayer& ape = Ape("a");
    const Transform& head = ape.Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform();
    Catch("a");
    ASSERT_TRUE(Until([&] { return Angle(ape.MovableRoot()->transform().Up(), Up) > 60; })) << "the player must swing round";
    ape.HitByFreezeRay();
    float mostAside = 0;
    for (int i = 0; i < 5; ++i) {
        RunSeconds(.2);
        const auto cube = Find<SwHunterIceCube>();
        ASSERT_TRUE(cube);
        constexpr float top = .8f, face = .2f; // metres: height of the ice cube's top, and height of the face above the neck
        EXPECT_GT(cube->transform().ToLocalPoint(head.ToWorldPoint(Up * face)).y, top);
        mostAside = std::max(mostAside, Angle(cube->transform().Up(), Up));
    }
    EXPECT_GT(mostAside, 30) << "the player was hardly tilted, so this test has checked nothing";
}

TEST_F(SwHunterTest, PlayerThawingOnSlingIsReleased)
{
    Catch("a");
    Ape("a").HitByFreezeRay();
    RunSeconds(.5);
    EXPECT_TRUE(Ape("a").IsAttached());
    EXPECT_TRUE(Until([&] { return !Ape("a").IsAttached(); }));
}

TEST_F(SwHunterTest, BeehiveFacesCameraWhilePlayerSwings)
{
    const std::string holder = With(true);
    const Transform& head = Ape(holder).Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform();
    const Transform& hive = Ape(holder).object->InChildren<AnnouncementObstacle>()->transform();
    Catch(holder.c_str());
    float mostAside = 0;
    for (int i = 0; i < 20; ++i) {
        RunSeconds(.1);
        constexpr float slightly = 20; // degrees, because the beehive may look up to the camera
        EXPECT_LT(Angle(hive.Up(), Up), slightly);
        EXPECT_LT(Angle(hive.Forward(), Camera::Main()->transform().Position() - hive.Position()), slightly);
        mostAside = std::max(mostAside, Angle(head.Up(), Up));
    }
    EXPECT_GT(mostAside, 60) << "the player was hardly tilted, so this test has checked nothing";
}

TEST_F(SwHunterTest, LeavingGameRemovesBeehiveFromPhone)
{
    const std::string holder = With(true);
    Destroy(players->object);
    Run();
    EXPECT_EQ(Phone(holder).GameSpecificParam, GubboClientState::NONE);
}

TEST_F(SwHunterTest, BeehiveCostsPointsAndStaysAfterRespawn)
{
    const std::string holder = With(true), free = With(false);
    const int start = SwHunterRules::Instance()->InitialPoints;
    Ape(holder).Respawn();
    RunSeconds(1);
    EXPECT_TRUE(Ape(holder).HasAnyItem());
    RunSeconds(4);
    EXPECT_LT(Ape(holder).playerData->PointsCount(), start - 1);
    EXPECT_EQ(Ape(free).playerData->PointsCount(), start);
}

TEST_F(SwHunterTest, GeyserThrowsUpPlayerLyingOnIt)
{
    const Vector3 geyser = Find<SwHunterTimedForceApplier>()->transform().Position();
    const auto away = [&](const Ref<ServerPlayer>& player) { return glm::distance(player->MovableRoot()->Position(), geyser); };
    // The nearest player, so that no other one hangs in the way.
    SwingPlayer& ape = Ape((*std::ranges::min_element(players->Players(), {}, away))->Guid());
    Drop(ape, geyser + Up);
    RunSeconds(1);
    EXPECT_TRUE(Until([&] { return ape.MovableRoot()->Velocity().y > 6; }))
        << "the geyser must also throw a player who lay there before the eruption";
}

struct SwHunterAloneTest : SwHunterTest {
    SwHunterAloneTest() : SwHunterTest("a") {}
};
TEST_F(SwHunterAloneTest, SinglePlayerGetsOnlyOneBeehive) { EXPECT_EQ(Ape("a").CurrentItems().size(), 1u); }

struct SwHunterWizardTest : SwHunterTest {
    SwHunterWizardTest() : SwHunterTest("abcd", ETheme::WIZARD) {}
};
TEST_F(SwHunterWizardTest, RingTeleportsPlayerWhoHasJustBrushedIt)
{
    SwingPlayer& ape = Ape("a");
    const auto away = [&](const Ref<SwingRing>& ring) {
        return glm::distance(ring->transform().Position(), ape.MovableRoot()->Position());
    };
    const std::vector<Ref<SwingRing>> rings = FindAll<SwingRing>();
    const Ref<SwingRing> ring = *std::ranges::min_element(rings, {}, away);
    Catch("a");
    ring->OnTriggerEnter(*ape.SpineBody()->object->Get<Collider>());
    const float before = ape.MovableRoot()->Position().x;
    Drop(ape, ring->transform().Position());
    RunSeconds(.2);
    EXPECT_LT(ape.MovableRoot()->Position().x * before, 0) << "the player must come out on the other side";
}
