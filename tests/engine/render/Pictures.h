#pragma once
#include "engine/render/Display.h"
#include "engine/render/Material.h"
#include <gtest/gtest.h>

namespace engine {
// Draws in a small window that nobody sees. Every graphics error fails the test in which it occurs, and no object is left behind.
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

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, yellow{1, 1, 0, 1}, clear{0, 0, 0, 0};
}
