#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "tests/game/framework/PlayersTest.h"

struct ElbowRoomTest : PlayersTest {
    void Stand(float a, float b)
    {
        for (const auto& [guid, x] : {std::pair("a", a), {"b", b}}) {
            const Ref<RigidBody> hips = Player(guid).Puppet->Pelvis();
            hips->kinematic = true; // they stay there, whoever stands in them
            hips->transform().SetPosition({x, .7f, 0});
        }
        Run(60);
    }
    float BetweenFaces() { return std::abs(Face("a").Center().x - Face("b").Center().x) / Face("a").width; }
    Rect Face(const std::string& guid) { return Player(guid).AvatarView->FaceInPicture().value(); }
};

TEST_F(ElbowRoomTest, WhoStandsInAnotherApeIsSeenBesideItUntilThereIsRoom)
{
    first =
        "/Floor: { at: 0 -.5 0, BoxCollider: { size: 20 1 20 } }\n  /Eye: { tag: MainCamera, at: 0 1 -8, Camera: { fieldOfView: 40 } }\n  ";
    for (const char* guid : {"a", "b"})
        Join(guid);
    Enter();
    Stand(0, .02f);
    EXPECT_GT(BetweenFaces(), .9f) << "two faces";
    for (const char* guid : {"a", "b"}) {
        EXPECT_LT(glm::length(Player(guid).AvatarView->Beside), .4f) << "near its body";
        EXPECT_LT(std::abs(Player(guid).AvatarView->Beside.y), .01f) << "and on the floor";
    }
    Player("a").holdsOn = true;
    Stand(0, .02f);
    EXPECT_EQ(Player("a").AvatarView->Beside, Vector3(0)) << "it would let go of what it holds";
    EXPECT_GT(glm::length(Player("b").AvatarView->Beside), .2f);
    Stand(-1, 1);
    EXPECT_EQ(Player("a").AvatarView->Beside, Vector3(0));
    EXPECT_EQ(Player("b").AvatarView->Beside, Vector3(0));
}
