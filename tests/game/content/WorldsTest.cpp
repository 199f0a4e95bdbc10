#include "../Fixture.h"
#include "engine/data/Mesh.h"
#include "engine/data/Scenes.h"
#include "engine/render/Renderer.h"
#include "game/session/EnabledGames.h"

struct WorldsTest : GameTest, testing::WithParamInterface<ETheme> {
    const float levelOfDetail = std::exchange(Mesh::levelOfDetail, 1.f);
    ~WorldsTest() override { Mesh::levelOfDetail = levelOfDetail; }

    // Counts triangles without those of characters.
    static size_t Triangles(const PreparedScene& scene)
    {
        size_t count = 0;
        for (SceneObject* root : scene.Roots())
            for (const Ref<MeshRenderer>& renderer : root->AllInChildren<MeshRenderer>(true))
                if (renderer->mesh && !renderer->mesh->skeleton) {
                    renderer->mesh->Prepare();
                    renderer->SharedMaterial(); // loads everything that the model refers to
                    count += renderer->mesh->triangles.size() / 3;
                }
        return count;
    }
};

// Each world has everything that the scenes played there need, and none shows more than an ordinary television can draw.
TEST_P(WorldsTest, ScenesOfWorldLoadWithinTriangleLimit)
{
    constexpr size_t players = 41000, most = 250000 - players; // triangles; the players' faces, hands and feet need some
    std::vector<std::string> scenes{"Set above", "Set side"};
    for (const MiniGame& game : EnabledGames::Instance()->GamesToPlay())
        if (std::ranges::find(game.availableThemes, GetParam(), &ThemeSettings::Theme) != game.availableThemes.end())
            scenes.push_back(game.levelName);
    EXPECT_GT(scenes.size(), 6u);
    for (const std::string& name : scenes)
        if (const auto scene = PreparedScene::Read(name + EThemeExtensions::GetSuffix(GetParam()) + "_server"))
            EXPECT_LT(Triangles(*scene), most) << name;
    EXPECT_EQ(errors, std::vector<std::string>());
}
static std::string NameOfWorld(const testing::TestParamInfo<ETheme>& info) { return std::string(EnumName(info.param)); }
INSTANTIATE_TEST_SUITE_P(All, WorldsTest, testing::ValuesIn(gameThemes), NameOfWorld);
INSTANTIATE_TEST_SUITE_P(Lessons, WorldsTest, testing::Values(ETheme::TUTORIAL), NameOfWorld);
