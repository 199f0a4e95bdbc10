#include "engine/render/RenderQuality.h"
#include <gtest/gtest.h>

using namespace engine;

namespace {
// A machine that needs `first` seconds for a frame at the highest quality.
struct Machine {
    const char* name;
    double first;
    float shares;    // cost of lower quality, relative to what the game expects
    int least, most; // the range of steps that it should settle on
    int begin = 0;
    float rate = 60; // frames that the screen shows each second
};
constexpr Machine machines[] = {
    {"a fast GPU", .004, 1, 0, 0},
    {"just fast enough", .0115, 1, 0, 0},
    {"just fast enough for a 4K television with 30 Hz", .023, 1, 0, 0, 0, 30},
    {"a small GPU", .029, 1, 2, 3},
    {"a small GPU that gains little from lower quality", .029, 1.25f, 3, 4},
    {"a small GPU that gains much from lower quality", .029, .6f, 2, 3},
    {"an old GPU", .06, 1, 4, 5},
    {"no GPU", .18, 1, 6, 7, 7},
    {"no GPU, but many cores", .09, 1, 5, 6, 7},
    {"too slow at any quality", 3, 1, 7, 7, 7},
};
}

TEST(RenderQuality, QualitySettlesAtBestThatMachineCanDraw)
{
    const float realFur = RenderQuality::furLayers;
    const Vector2 realResolution = Display::resolution;
    const Display::Quality realQuality = Display::quality;
    for (const Machine& machine : machines) {
        Random random(5);
        Time::screenRate = machine.rate;
        const auto takes = [&](double heavier) {
            const int step = RenderQuality::CurrentStep();
            return machine.first * (step == 0 ? 1 : RenderQuality::Steps()[step].cost * machine.shares) * heavier;
        };
        const auto draw = [&](double heavier) { RenderQuality::Measure(takes(heavier) * random.Range(.95f, 1.08f)); };
        RenderQuality::SetStep(machine.begin);
        for (int frame = 0; frame < 100; ++frame) // loading covers are cheap to draw
            RenderQuality::Measure(.001);
        EXPECT_EQ(RenderQuality::CurrentStep(), machine.begin) << machine.name;
        RenderQuality::LevelAppears();
        for (double passed = 0; passed < 1; passed += std::max(takes(1), 1. / machine.rate))
            draw(1);
        const int settled = RenderQuality::CurrentStep();
        EXPECT_GE(settled, machine.least) << machine.name;
        EXPECT_LE(settled, machine.most) << machine.name;

        // Single slow frames during play never change the quality.
        for (int frame = 0; frame < 3600; ++frame) {
            draw(frame % 40 ? .9 : 3);
            ASSERT_EQ(RenderQuality::CurrentStep(), settled) << machine.name;
        }
        for (int frame = 0; frame < 90; ++frame) // the scene becomes more expensive
            draw(1.7);
        EXPECT_TRUE(RenderQuality::CurrentStep() == 7 || takes(1.7) < 6 / 7. / machine.rate) << machine.name;
    }
    Time::screenRate = 0;
    RenderQuality::furLayers = realFur;
    Display::resolution = realResolution;
    Display::quality = realQuality;
}
