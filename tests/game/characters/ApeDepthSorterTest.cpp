#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "tests/game/framework/PlayersTest.h"

using ApeDepthSorterTest = PlayersTest;

TEST_F(ApeDepthSorterTest, OverlappingApesAreDrawnAtSeparateDepths)
{
    first = "/Eye: { tag: MainCamera, at: 0 1 -8, Camera: { fieldOfView: 40 } }\n  ";
    JoinAll("ab");
    Enter();
    for (const auto& [guid, x] : {std::pair("a", 0.f), {"b", .2f}}) {
        const Ref<RigidBody> hips = Player(guid).Puppet->Pelvis();
        hips->kinematic = true; // they stay in place, even if others overlap them
        hips->transform().SetPosition({x, .7f, 0});
    }
    Run(60);
    const auto nearer = [this](const char* guid) { // metres
        const PlayerAvatarView& view = *Player(guid).AvatarView;
        const Vector3 aside = view.object->InChildren<SkinnedMeshRenderer>()->propertyBlock.Get<Vector3>("_DrawOffset");
        const Vector3 body = Camera::Main()->WorldToViewport(view.Hip()), picture = Camera::Main()->WorldToViewport(view.Hip() + aside);
        EXPECT_LT(glm::distance(Vector2(body), Vector2(picture)), .001f) << guid << " must be drawn at the screen position of its body";
        return body.z - picture.z;
    };
    EXPECT_GT(std::abs(nearer("a") - nearer("b")), .3f);

    const auto seen = [this](const char* guid, const char* property) {
        return Player(guid).AvatarView->object->InChildren<SkinnedMeshRenderer>()->propertyBlock.Get<Color>(property);
    };
    EXPECT_NE(seen("a", "_Shade"), seen("b", "_Shade")) << "only the ape behind must be in the shade of the other";
    for (const char* guid : {"a", "b"})
        Player(guid).AvatarView->SetColorAllRenderers({1, 0, 0});
    Player("a").Puppet->Pelvis()->transform().SetPosition({3, .7f, 0});
    Run(60);
    for (const char* guid : {"a", "b"}) {
        EXPECT_EQ(seen(guid, "_Shade"), Color()) << guid << " must leave the shade";
        EXPECT_EQ(seen(guid, "_BaseColorTint"), Color(1, 0, 0)) << guid << " must keep its colour";
    }
}
