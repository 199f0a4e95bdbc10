#include "../Fixture.h"
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/platform/Program.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "game/characters/PlayerRenderers.h"
#include "game/net/NetworkSender.h"
#include "tests/CaseName.h"
#include "tests/watch/PlayedLevel.h"

struct EveryFile : GameTest, testing::WithParamInterface<std::string> {
    EveryFile()
    {
        if (!Display::IsOpen())
            Display::Open({.isHidden = true});
        Program::port = 0; // scenes that serve phones use any free port
    }
    ~EveryFile() override
    {
        NetworkSender::UnregisterAll();
        const std::vector<std::string> found = std::exchange(errors, {});
        for (const std::string& error : std::set(found.begin(), found.end())) // each error once for all worlds
            ADD_FAILURE() << error;
    }
};

// Excludes the board and the games: they need a session, and other tests play them to their end.
static std::vector<std::string> SceneNames()
{
    const std::set<std::string> levels = LevelsWithScenes();
    std::vector<std::string> names;
    for (const std::string& file : Files::List("scenes", ".yaml"))
        if (const std::string name = file.substr(7, file.size() - 12);
            name != "Board_server" && !levels.contains(name.substr(0, name.find('_'))))
            names.push_back(name);
    return names;
}

TEST_F(EveryFile, AllAssetsLoadWithoutErrors)
{
    // The beach has only what tutorials need. Their scenes are tested below.
    for (const char* world : {"jungle", "haunted", "alien", "pirate", "wizard"}) {
        Resources::world = world;
        Resources::LoadEverything();
        for (const Ref<SceneObject>& made : Resources::LoadAll<SceneObject>(""))
            for (const Ref<MeshRenderer>& renderer : made->AllInChildren<MeshRenderer>(true))
                if (renderer->mesh && !renderer->object->Get<PlayerMaterialRenderer>()) {
                    renderer->mesh->Prepare();
                    renderer->SharedMaterial(); // loads everything that the model refers to
                }
    }
}

// Software rendering is slow: a few frames show whether everything can be drawn.
TEST_P(EveryFile, SceneRunsOneSecondWithoutErrors)
{
    const bool needsFirstScene = GetParam() == "Wrap_server"; // this scene needs objects that the first scene creates
    const auto scene = PreparedScene::Read(needsFirstScene ? "InitScene_server" : GetParam());
    ASSERT_TRUE(scene);
    while (!scene->IsReady())
        Run();
    scene->Enter();
    while (needsFirstScene && PreparedScene::Current() != GetParam())
        Run();
    Display::draws = true;
    Run(4);
    Display::draws = false;
    Run(56);
    Display::draws = true;
}
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(EveryFile);
INSTANTIATE_TEST_SUITE_P(Content, EveryFile, testing::ValuesIn(SceneNames()), [](const auto& info) { return CaseName(info.param); });
