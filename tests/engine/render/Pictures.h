#pragma once
#include "engine/data/Model.h"
#include "engine/render/Display.h"
#include "engine/render/MaterialParser.h"
#include "engine/render/Renderer.h"
#include <gtest/gtest.h>

namespace engine {
// Draws in a small window. Every graphics error fails the test in which it occurs, and all objects are destroyed after each test.
class PictureTest : public testing::Test {
protected:
    void SetUp() override
    {
        Log::lines.Add(this, &PictureTest::Hear);
        Display::Open({.width = 640, .height = 360});
        Display::quality = Display::Quality::Plain;
        Display::draws = true;
    }
    void TearDown() override
    {
        for (SceneObject* root : std::vector<SceneObject*>(SceneRoots().begin(), SceneRoots().end()))
            Destroy(*root);
        Frame::Run();
        Log::lines.Remove(this, &PictureTest::Hear);
    }
    void Hear(const LogLine& line)
    {
        if (line.kind == LogKind::Error || line.kind == LogKind::Exception)
            ADD_FAILURE() << line.text;
    }
};

inline bool IsNear(Color a, Color b, float most = .08f)
{
    return std::abs(a.r - b.r) < most && std::abs(a.g - b.g) < most && std::abs(a.b - b.b) < most && std::abs(a.a - b.a) < most;
}
inline std::ostream& operator<<(std::ostream& to, Color color)
{
    return to << "(" << color.r << ", " << color.g << ", " << color.b << ", " << color.a << ")";
}

// Creates an unlit object of one colour.
inline Ref<MeshRenderer> Put(std::string_view shapes, Vector3 at, Color color, Vector3 scale = Vector3(1))
{
    const Ref<SceneObject> object = New<SceneObject>("Thing");
    object->transform().SetPosition(at);
    object->transform().SetLocalScale(scale);
    Model model;
    model.groups.push_back({"", -1, false, ReadShapes(shapes, 0, [](std::string wrong) { FAIL() << wrong; })});
    const Ref<MeshRenderer> renderer = object->Add<MeshRenderer>();
    renderer->mesh = New<Mesh>();
    model.MakeMesh(*renderer->mesh);
    const Ref<Material> material = New<Material>();
    ParseMaterial(color.ToHex() + " glow 1", *material, [](std::string wrong) { FAIL() << wrong; });
    renderer->sharedMaterials = {material};
    return renderer;
}

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, yellow{1, 1, 0, 1}, clear{0, 0, 0, 0};
}
