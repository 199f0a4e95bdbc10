#include "engine/render/Material.h"
#include "game/level/items/Items.h"
#include "game/level/themes/ThemeReplacers.h"
#include "game/session/TarvoxenSettings.h"
#include "tests/game/framework/PlayersTest.h"

namespace {
// A level that is played in the jungle.
struct ThemesTest : PlayersTest {
    // The materials that an object is drawn with now.
    std::string Materials(const std::string& name) const
    {
        std::string all;
        for (const Ref<MeshRenderer>& renderer : FindAll<MeshRenderer>(true))
            for (size_t i = 0; renderer->object->name == name && i < renderer->MaterialCount(); ++i)
                all += renderer->MaterialToDraw(i)->name + " ";
        return all;
    }
};
}

// A drum has three materials, a ball one.
TEST_F(ThemesTest, ThemeReplacesObjectsAndMaterials)
{
    Write("templates/test/Palm", "tag: palm");
    Write("templates/test/Fern", "tag: fern");
    Write("templates/test/Ship", "tag: ship");
    first = R"(/Plants:
    ThemeReplacerGameObject:
      m_ObjectsToReplace: [./One, ./Two, ./Three]
      m_ReplaceSetup: [{ Theme: PIRATE, Prefab: [test/Ship] }, { Theme: JUNGLE, Prefab: [test/Palm, test/Fern] }, { Theme: JUNGLE, Prefab: [test/Ship] }]
    /One: { at: 1 2 3, turn: 0 90 0, scale: 2 }
    /Two:
    /Three:
    /Stays:
  /Second: { model: beach/Drum, ThemeReplacerMaterial: { m_MaterialIndexesToReplace: [1, 5], m_ReplaceSetup: [{ Theme: JUNGLE, Value: Teal }] } }
  /All:
    ThemeReplacerMaterial: { m_ReplaceSetup: [{ Theme: JUNGLE, Value: Teal }] }
    /Ball: { model: beach/Beach ball }
    /Hidden drum: { active: no, model: beach/Drum }
  /Chosen:
    ThemeReplacerMaterial: { m_SpecificComponents: [~, ./Yes], m_ReplaceSetup: [{ Theme: JUNGLE, Value: Teal }] }
    /Yes: { model: beach/Beach ball }
    /No: { model: beach/Beach ball }
  /Elsewhere: { model: beach/Beach ball, ThemeReplacerMaterial: { m_ReplaceSetup: [{ Theme: WIZARD, Value: Teal }] } }
  )";
    Enter();

    const Ref<SceneObject> plants = Find<ThemeReplacerGameObject>()->object;
    ASSERT_EQ(plants->Children().size(), 4u);
    EXPECT_EQ(plants->Children()[0]->name, "Stays");
    const SceneObject& plant = *plants->Children()[1];
    EXPECT_TRUE(plant.tag == "palm" || plant.tag == "fern") << plant.tag;
    EXPECT_EQ(plant.transform().LocalPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(plant.transform().LocalScale(), Vector3(2));
    EXPECT_NEAR(plant.transform().Forward().x, 1, .001f);
    EXPECT_EQ(plants->Children()[2]->tag, plant.tag); // one random choice for all three objects
    EXPECT_EQ(plants->Children()[3]->tag, plant.tag);

    EXPECT_EQ(Materials("Second"), "Coral stripes Teal Gold ");
    EXPECT_TRUE(Logged("ThemeReplacerMaterial [Second] : Not valid material index!"));
    EXPECT_EQ(Materials("Ball"), "Teal ");
    // The ball comes first and has a single material, so only the first material of the other objects is replaced.
    EXPECT_EQ(Materials("Hidden drum"), "Teal Cream Gold ");
    EXPECT_EQ(Materials("Yes"), "Teal ");
    EXPECT_EQ(Materials("No"), "Ball stripes ");
    EXPECT_EQ(Materials("Elsewhere"), "Ball stripes ");
}

TEST_F(ThemesTest, ThemeReplacesImagesAndIcons)
{
    first =
        R"(/Sign: { Image: { picture: icon:star }, ThemeReplacerImage: { m_ReplaceSetup: [{ Theme: WIZARD, Value: icon:wizard }, { Theme: JUNGLE, Value: icon:ferry }] } }
  /Elsewhere: { Image: { picture: icon:star }, ThemeReplacerImage: { m_ReplaceSetup: [{ Theme: WIZARD, Value: icon:wizard }] } }
  /Badge: { GenericThemeIconReplacer: { IconFrame: ./Frame, IconDecal: ./Decal }, /Frame: { Image: }, /Decal: { Image: } }
  )";
    Enter();
    std::map<std::string, std::string> seen;
    for (const Ref<Image>& image : FindAll<Image>())
        if (image->picture)
            seen[image->object->name] = image->picture->name;
    EXPECT_EQ(seen["Sign"], "icon:ferry");
    EXPECT_EQ(seen["Elsewhere"], "icon:star");
    EXPECT_EQ(seen["Frame"], "icon:jungle");
    EXPECT_EQ(seen["Decal"], "icon:leaf");

    const Ref<Material> gold = New<Material>(), silver = New<Material>();
    const MaterialByTheme coins{{{ETheme::PIRATE, gold}, {ETheme::PIRATE, silver}}};
    EXPECT_EQ(coins.GetMaterial(ETheme::PIRATE), gold);
    EXPECT_FALSE(coins.GetMaterial(ETheme::JUNGLE));
}

TEST_F(ThemesTest, CarriedItemUsesObjectOfTheme)
{
    Write("templates/test/Husk", "AvatarItemAttacher:\ntag: husk");
    Write("templates/test/Nut", R"(
ThemeReplacerGameObject: { m_ObjectsToReplace: [./Grey box], m_ReplaceSetup: [{ Theme: JUNGLE, Prefab: [test/Husk] }] }
ReplacebleStickyItem: { itemType: StickyScoreAddition }
/Grey box: { AvatarItemAttacher: }
)");
    Join("a");
    Enter();
    const auto nut = Instantiate(Resources::Load<SceneObject>("test/Nut"), Find<TestContext>()->transform())->Get<AttachableItem>();
    Run();
    nut->AttachToPlayer(Player("a"), true);
    const std::vector<Ref<AvatarItemAttacher>> worn = Player("a").object->AllInChildren<AvatarItemAttacher>(true);
    ASSERT_EQ(worn.size(), 1u);
    EXPECT_EQ(worn[0]->object->tag, "husk");
}
