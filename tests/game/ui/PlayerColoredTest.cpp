#include "game/ui/shared/PlayerColored.h"
#include "engine/data/Resources.h"
#include "engine/ui/Canvas.h"
#include "tests/game/Fixture.h"

struct PlayerColoredTest : GameTest {
    const Ref<SceneObject> widget = New<SceneObject>("Widget");
    const Ref<Image> first = MakeImage(), second = MakeImage();
    const Ref<PlayerData> player = MakePlayer();
    const Color red{1, 0, 0, 1};

    PlayerColoredTest() { widget->SetActive(false); }
    Ref<Image> MakeImage()
    {
        const auto made = New<SceneObject>("Image", widget->transform());
        made->Add<Rectangle>();
        return made->Add<Image>();
    }
    static Ref<PlayerData> MakePlayer()
    {
        const auto colors = New<SceneObject>("Colours");
        colors->SetActive(false);
        const auto distributor = colors->Add<AvatarDistributor>();
        FindField(*distributor, "m_avatars").As<std::vector<Ref<AvatarInfo>>>() = {Resources::Load<AvatarInfo>("Avatars/Blue")};
        colors->SetActive(true);
        const auto made = New<SceneObject>("Player")->Add<PlayerData>();
        made->SetAvatarId(0);
        return made;
    }
};

TEST_F(PlayerColoredTest, AColourWaitsForTheElementToShow)
{
    const auto colored = widget->Add<PlayerColoredImage>();
    colored->SetPlayerColor(red);
    EXPECT_EQ(first->color, Color());
    widget->SetActive(true);
    EXPECT_EQ(first->color, red);
    EXPECT_EQ(second->color, red);
    first->color = {};
    widget->SetActive(false);
    widget->SetActive(true);
    EXPECT_EQ(first->color, Color()) << "it was coloured once";
}

TEST_F(PlayerColoredTest, WhoeverHasNoColourGetsTheDefault)
{
    const auto colored = widget->Add<PlayerColoredImage>();
    FindField(*colored, "m_defaultColor").As<Color>() = red;
    FindField(*colored, "m_specificComponents").As<std::vector<Ref<Image>>>() = {second};
    widget->SetActive(true);
    colored->SetPlayer(player);
    EXPECT_EQ(second->color, player->Avatar()->AvatarColor());
    EXPECT_EQ(first->color, Color());
    colored->SetPlayer(nullptr);
    EXPECT_EQ(second->color, red);

    // Paint is only for sprites.
    const auto sprite = widget->Add<PlayerColoredUISprite>();
    FindField(*sprite, "m_ColorType").As<PlayerColorType>() = FindField(*colored, "m_ColorType").As<PlayerColorType>() =
        PlayerColorType::PaintColor;
    sprite->SetPlayer(player);
    EXPECT_EQ(first->color, player->Avatar()->PaintColor());
    colored->SetPlayer(player);
    EXPECT_EQ(second->color, red);
}
