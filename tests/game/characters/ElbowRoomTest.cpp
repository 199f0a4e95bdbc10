#include "game/characters/PlayerAvatarView.h"
#include "tests/game/framework/PlayersTest.h"

struct ElbowRoomTest : PlayersTest {
    // Bodies that are there, whatever pushes them.
    void Stand(float a, float b)
    {
        for (int frame = 0; frame < 60; ++frame) {
            Player("a").transform().SetPosition({a, 0, 0});
            Player("b").transform().SetPosition({b, 0, 0});
            Run(1);
        }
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
    Stand(-1, 1);
    EXPECT_EQ(Player("a").AvatarView->Beside, Vector3(0));
    EXPECT_EQ(Player("b").AvatarView->Beside, Vector3(0));
}
