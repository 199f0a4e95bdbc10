#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"
#include "engine/render/Renderer.h"
#include "Strip.h"
#include <cstdio>

using namespace engine;

// Prints the triangles of the scene without its apes: the total, and the models that have the most.
static void PrintTriangles(const std::string& title)
{
    std::map<std::string, size_t> counts;
    size_t all = 0;
    for (const Ref<MeshRenderer>& renderer : FindAll<MeshRenderer>())
        if (renderer->mesh && !renderer->mesh->skeleton) {
            counts[renderer->mesh->name] += renderer->mesh->triangles.size() / 3;
            all += renderer->mesh->triangles.size() / 3;
        }
    std::vector<std::pair<size_t, std::string>> most;
    for (const auto& [name, count] : counts)
        most.emplace_back(count, name);
    std::sort(most.rbegin(), most.rend());
    std::printf("%s: %zu triangles", title.c_str(), all);
    for (size_t i = 0; i < std::min<size_t>(most.size(), 5); ++i)
        std::printf(", %s %zu", most[i].second.c_str(), most[i].first);
    std::printf("\n");
}

// The sets of all worlds, from above and from the side. `worlds jungle pirate`: these, and each by itself.
SHEET("worlds")
{
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    Display::quality = Display::Quality::Full;
    Mesh::levelOfDetail = 1;
    double now = 0;
    Time::SetSource([&] { return now += Time::step; });

    std::vector<std::string> worlds{"beach", "jungle", "haunted", "alien", "pirate", "wizard"};
    if (words.size() > 1)
        worlds.assign(words.begin() + 1, words.end());
    for (const std::string view : {"above", "side", "side 2", "side 3"}) {
        sheets::Strip all(2, (static_cast<int>(worlds.size()) + 1) / 2, 960, 540);
        for (const std::string& world : worlds) {
            const auto scene = PreparedScene::Read("Set " + view + "_" + world + "_server");
            if (!scene)
                throw Error("the world '" + world + "' has no scene 'Set " + view + "'");
            scene->Enter();
            constexpr int frames = 60;
            for (int i = 0; i <= frames; ++i) {
                Display::draws = i >= frames - 1; // the first frame compiles shaders
                Frame::Run();
            }
            PrintTriangles(world + " from " + view);
            const Bitmap picture = Display::Screenshot();
            if (words.size() > 1)
                sheets::Save("world " + world + " " + view, picture);
            all.Add(picture);
        }
        sheets::Save("worlds " + view, all.Picture());
    }
}
