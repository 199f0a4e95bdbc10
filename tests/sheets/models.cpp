// Models in rows, by the file that they stand in: ./test sheet models props hats
#include "engine/data/Model.h"
#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Renderer.h"
#include "engine/render/Surroundings.h"
#include "Sheet.h"
#include <cstdio>

using namespace engine;

namespace {
constexpr int cell = 260, columns = 8; // pixels

class Studio {
public:
    Studio()
    {
        Display::Open({.width = 2 * cell, .height = 2 * cell * 9 / 16});
        Display::quality = Display::Quality::Full;
        Display::WindowChanged();
        NewSceneObject("Light")->Add<Surroundings>()->theme = "beach";
        const Ref<SceneObject> view = NewSceneObject("View");
        view->tag = "MainCamera";
        view->Add<Camera>()->fieldOfView = 20;
        const Vector3 way = Euler(22, 200, 0) * Forward; // from the front, a little from above and from its right
        view->transform().SetPosition(way * -5.9f);
        view->transform().LookAt(Vector3(0));
        m_Floor = NewSceneObject("Floor")->Add<MeshRenderer>();
        m_Floor->mesh = New<Mesh>();
        Model({{{"Linen", -1, false, ReadShapes("flat 40", 0, [](std::string) {})}}, {}}).MakeMesh(*m_Floor->mesh);
        m_Model = NewSceneObject("Model")->Add<MeshRenderer>();
    }

    Bitmap Shoot(Ref<Mesh> mesh)
    {
        mesh->Prepare();
        const Bounds bounds = mesh->LocalBounds();
        const float size = glm::length(bounds.extents);
        m_Model->mesh = mesh;
        m_Model->colors = "orange";
        m_Model->transform().SetLocalScale(Vector3(1 / size));
        m_Model->transform().SetPosition(-bounds.center / size);
        m_Floor->transform().SetPosition({0, -bounds.extents.y / size - .002f, 0});
        Frame::Run();
        const Bitmap shot = Display::Screenshot();
        const int side = shot.height;
        return shot.Part((shot.width - side) / 2, 0, side, side).Scaled(cell, cell);
    }

private:
    Ref<MeshRenderer> m_Floor, m_Model;
};
}

SHEET("models")
{
    std::vector<Ref<Mesh>> models;
    for (const char* file : {"beach", "hats", "props", "room", "face"})
        if (words.size() < 2 || std::ranges::find(words, file) != words.end())
            for (const Ref<Mesh>& model : Resources::LoadAll<Mesh>(file))
                models.push_back(model);
    Studio studio;
    const int rows = (static_cast<int>(models.size()) + columns - 1) / columns;
    Bitmap sheet(columns * cell, rows * cell, Color::FromHex(0xfff3dd));
    size_t triangles = 0;
    for (size_t i = 0; i < models.size(); ++i) {
        const Bitmap shot = studio.Shoot(models[i]);
        const int x = static_cast<int>(i % columns) * cell, y = static_cast<int>(i / columns) * cell;
        for (int row = 0; row < cell; ++row)
            std::memcpy(sheet.At(x, y + row), shot.At(0, row), cell * 4);
        triangles += models[i]->triangles.size() / 3;
        std::printf("%s%s", i % columns ? ", " : "\n", models[i]->name.c_str());
    }
    std::printf("\n%zu triangles\n", triangles);
    const Bytes file = sheet.ToPng();
    if (FILE* to = std::fopen(sheets::File("models.png").c_str(), "wb")) {
        std::fwrite(file.data(), 1, file.size(), to);
        std::fclose(to);
    }
}
