#include "game/ui/shared/PlayerColored.h"
#include "engine/data/Resources.h"
#include "engine/ui/Canvas.h"
#include "game/ui/shared/PlayerWidgets.h"
#include "tests/game/net/NetTest.h"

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

TEST_F(PlayerColoredTest, PlayerColorIsAppliedWhenElementAppears)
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
    EXPECT_EQ(first->color, Color()) << "the colour must be applied only once";
}

TEST_F(PlayerColoredTest, ElementUsesDefaultColorWithoutPlayerColor)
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

    // Only sprites can use the paint colour.
    const auto sprite = widget->Add<PlayerColoredUISprite>();
    FindField(*sprite, "m_ColorType").As<PlayerColorType>() = FindField(*colored, "m_ColorType").As<PlayerColorType>() =
        PlayerColorType::PaintColor;
    sprite->SetPlayer(player);
    EXPECT_EQ(first->color, player->Avatar()->PaintColor());
    colored->SetPlayer(player);
    EXPECT_EQ(second->color, red);
}

TEST_F(PlayerColoredTest, EachPlayerColoredClassColorsOnlyItsGraphicType)
{
    const auto label = New<SceneObject>("Label", widget->transform());
    label->Add<Rectangle>();
    const Ref<PlainLabel> plain = label->Add<PlainLabel>();
    const Ref<RichLabel> rich = label->Add<RichLabel>();
    widget->SetActive(true);
    const auto colored = [&](const Ref<PlayerColoredBase>& by) {
        by->SetPlayer(player);
        std::string kinds;
        for (const auto& [graphic, kind] : {std::pair<Ref<Graphic>, const char*>(first, "image "), {plain, "plain "}, {rich, "rich "}})
            if (std::exchange(graphic->color, Color()) == player->Avatar()->AvatarColor())
                kinds += kind;
        return kinds;
    };
    EXPECT_EQ(colored(widget->Add<PlayerColoredGraphic>()), "image plain rich ");
    EXPECT_EQ(colored(widget->Add<PlayerColoredImage>()), "image ");
    EXPECT_EQ(colored(widget->Add<PlayerColoredLabel>()), "plain ");
    EXPECT_EQ(colored(widget->Add<PlayerColoredTextMesh>()), "rich ");
}

TEST_F(PlayerColoredTest, ColorAnimationBlendsBetweenTwoColors)
{
    const auto blend = first->object->Add<ColoredAnimationHandler>();
    blend->m_CurrentColor = {0, 0, 1, 1};
    blend->m_TintColor = red;
    widget->SetActive(true);
    blend->m_ColorValue = .25f;
    Run();
    EXPECT_EQ(first->color, Color(.25f, 0, .75f, 1));
    first->color = {};
    Run();
    EXPECT_EQ(first->color, Color()) << "an unchanged value must not set the colour again";
    blend->m_ColorValue = 1;
    Run();
    EXPECT_EQ(first->color, red);
}

// A phone, and its own player.
struct PlayerColoredPhoneTest : NetTest {
    const Ref<SceneObject> widget = New<SceneObject>("Widget");
    const Ref<PlayerData> me = PlayerData::LocalData();
    const Color grey{.5f, .5f, .5f, 1};

    PlayerColoredPhoneTest() : NetTest(Role::Phone) { widget->Add<Rectangle>(); }
};

TEST_F(PlayerColoredPhoneTest, PhoneColorIsGreyUntilAvatarIsAssigned)
{
    for (const int avatar : {PlayerData::NO_AVATAR_ID, 2}) {
        me->SetAvatarId(avatar);
        const auto made = New<SceneObject>("Image", widget->transform());
        made->Add<Rectangle>();
        const Ref<Image> image = made->Add<Image>();
        made->Add<LocalPlayerImageAvatarColor>();
        EXPECT_EQ(image->color, grey);
        Run();
        EXPECT_EQ(image->color, avatar < 0 ? grey : me->Avatar()->AvatarColor());
    }
}

TEST_F(PlayerColoredPhoneTest, ImageShowsSpriteOfPlayerColor)
{
    const Ref<Image> image = widget->Add<Image>();
    const auto dependent = widget->Add<PlayerDependentImage>();
    std::vector<Ref<Sprite>*> pictures{&dependent->BlueSprite, &dependent->PurpleSprite, &dependent->OrangeSprite, &dependent->GreenSprite,
                                       &dependent->DefaultSprite};
    for (Ref<Sprite>* picture : pictures)
        *picture = New<Sprite>();
    for (int avatar = 0; avatar < 4; ++avatar) {
        me->SetAvatarId(avatar);
        dependent->SetPlayer(me);
        EXPECT_EQ(image->picture, *pictures[avatar]) << me->PlayerName();
    }
    me->SetAvatarId(PlayerData::NO_AVATAR_ID);
    for (const Ref<PlayerData>& nobody : {me, Ref<PlayerData>()}) {
        image->picture = nullptr;
        dependent->SetPlayer(nobody);
        EXPECT_EQ(image->picture, dependent->DefaultSprite);
    }
}

TEST_F(PlayerColoredPhoneTest, AvatarWidgetShowsPhotoAndColorOfItsPlayer)
{
    const auto photo = [](uint8_t grey) {
        Bitmap picture;
        picture.width = picture.height = 1;
        picture.pixels = {grey, grey, grey, 255};
        return New<Texture>(picture);
    };
    widget->SetActive(false);
    const Ref<Image> frame = widget->Add<Image>();
    const Ref<RawImage> picture = widget->Add<RawImage>();
    const auto face = widget->Add<UIPlayerAvatarWidget_Client>();
    FindField(*face, "m_Picture").As<Ref<RawImage>>() = picture;
    FindField(*face, "m_ImagesToTint").As<std::vector<Ref<Image>>>() = {frame};
    widget->SetActive(true);
    const Ref<Texture> nobody = picture->texture;
    EXPECT_TRUE(nobody);
    face->UpdatePlayer(me);
    EXPECT_EQ(picture->texture, nobody);

    const Ref<PlayerData> other = manager->GetPlayerData("other", true);
    other->SetAvatarId(1);
    other->SetAvatarPhoto(photo(50));
    me->SetAvatarId(2);
    me->SetAvatarPhoto(photo(200));
    Run(2);
    EXPECT_EQ(picture->texture, me->AvatarPhoto());
    EXPECT_EQ(frame->color, me->Avatar()->AvatarColor());
}
