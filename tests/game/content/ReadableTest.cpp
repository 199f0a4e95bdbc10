// Is the game readable from the sofa? Shows four apes in play, in the small, plain image of machines without a GPU.
#include "engine/animation/Animator.h"
#include "engine/data/Scenes.h"
#include "engine/render/Renderer.h"
#include "tests/engine/render/Pictures.h"

using namespace engine;

namespace {
// In this colour space, distances match the differences that the eye sees.
Vector3 ToLab(Vector3 screen)
{
    const auto linear = [](float v) { return v <= .04045f ? v / 12.92f : std::pow((v + .055f) / 1.055f, 2.4f); };
    const Vector3 c(linear(screen.x), linear(screen.y), linear(screen.z));
    const auto root = [](float v) { return v > .008856f ? std::cbrt(v) : v * 7.787f + 16 / 116.f; };
    const float x = root((.4124f * c.x + .3576f * c.y + .1805f * c.z) / .9505f), y = root(.2126f * c.x + .7152f * c.y + .0722f * c.z),
                z = root((.0193f * c.x + .1192f * c.y + .9505f * c.z) / 1.089f);
    return {116 * y - 16, 500 * (x - y), 200 * (y - z)};
}

Vector3 Sum(const Bitmap& picture, int x, int y)
{
    const Color color = picture.Pixel(x, y);
    return {color.r, color.g, color.b};
}
}

using ReadableTest = PictureTest;

TEST_F(ReadableTest, ApesAreLargeAndStandOutFromBackground)
{
    double now = 0;
    Time::SetSource([&] { return now += Time::step; });
    Random::Seed(3); // always the same stars and dust, because some fly in front of the apes
    PreparedScene::Read("Look arena")->Enter();
    for (int i = 0; i < 30; ++i) {
        Display::draws = i > 28;
        Frame::Run();
    }
    const std::vector<Ref<Animator>> apes = FindAll<Animator>();
    ASSERT_EQ(apes.size(), 4u);
    for (const Ref<Animator>& ape : apes) {
        // Draws the same moment with and without the ape, which is where the images differ.
        Time::scale = 0;
        Frame::Run();
        const Bitmap with = Display::Screenshot();
        std::vector<Ref<Renderer>> parts = ape->object->AllInChildren<Renderer>();
        for (const Ref<Renderer>& part : parts)
            part->SetEnabled(false);
        Frame::Run();
        const Bitmap without = Display::Screenshot();
        for (const Ref<Renderer>& part : parts)
            part->SetEnabled(true);

        int top = with.height, bottom = 0;
        float count = 0;
        Vector3 own(0), ground(0);
        for (int y = 0; y < with.height; ++y)
            for (int x = 0; x < with.width; ++x)
                if (glm::distance(Sum(with, x, y), Sum(without, x, y)) > .25f) {
                    top = std::min(top, y);
                    bottom = std::max(bottom, y);
                    own += Sum(with, x, y);
                    ground += Sum(without, x, y);
                    ++count;
                }
        ASSERT_GT(count, 0) << ape->object->name;
        EXPECT_GE((bottom - top + 1) * 1080 / with.height, 180) << ape->object->name << " is too small";
        EXPECT_GE(glm::distance(ToLab(own / count), ToLab(ground / count)), 25) << ape->object->name << " does not stand out";
    }
    Time::scale = 1;
    Time::SetSource(nullptr);
}
