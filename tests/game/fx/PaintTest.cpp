#include "engine/physics/Physics.h"
#include "game/fx/PaintingSystem.h"
#include "tests/game/level/WrittenTest.h"

using PaintingSystem::paintCoverage;

// A floor of 15 × 9.6 m, and four paints.
struct PaintTest : WrittenTest {
    const Ref<SceneObject> floor = Read(R"(model: painter/Floor
MeshCollider: { mesh: painter/Floor }
PaintReceiver: { m_AlphaCutout: .5 }
paintCoverage: { m_ComputeShader: PaintCoverage })");
    const Ref<PaintReceiver> receiver = floor->Get<PaintReceiver>();
    const Ref<paintCoverage> counter = floor->Get<paintCoverage>();
    const std::vector<Color> paints{Color::FromHex(0x9ecdff), Color::FromHex(0xd7b8ff), Color::FromHex(0xffcb7c), Color::FromHex(0xbcf09b)};
    const Ref<Texture> square = New<Texture>(Bitmap(64, 64, {1, 1, 1, 1}));

    void Stamp(Vector2 uv, int paint, bool erase = false) { receiver->SubmitPaintAction(uv, square, {1, 1}, 0, paints[paint], erase); }
    std::array<int, 4> Count()
    {
        for (int i = 0; i < paintCoverage::Delay; ++i)
            counter->ComputeCoverage();
        return counter->ComputeCoverage().pixels;
    }
};

TEST_F(PaintTest, CoverageCountsVisiblePaint)
{
    counter->m_Color = paints;
    counter->m_Color.push_back({1, 0, 0}); // must be ignored: the counter distinguishes only four colours
    Stamp({.5f, .5f}, 0);
    Stamp({.5f, .5f}, 1); // the later one covers the earlier one
    Stamp({0, 0}, 2);     // only a quarter of the stamp is on the floor
    Stamp({1, 1}, 3), Stamp({1, 1}, 3, true);
    EXPECT_EQ(Count(), (std::array<int, 4>{})) << "paint must not count before the next frame";
    Run();
    EXPECT_EQ(counter->ComputeCoverage().pixels, (std::array<int, 4>{})) << "results must arrive two calls late";
    EXPECT_EQ(Count(), (std::array{0, 64 * 64, 32 * 32, 0}));
    EXPECT_FLOAT_EQ(counter->ComputeCoverage().share[2], 1 / 256.f);
    EXPECT_EQ(receiver->PaintMap()->Read().Pixel(0, 511).a, 1) << "the lower left corner must be painted";

    receiver->SetEnabled(false);
    Stamp({.2f, .2f}, 0);
    receiver->SetEnabled(true);
    Run();
    EXPECT_EQ(Count()[0], 0) << "paint on a disabled receiver must be dropped";
}

TEST_F(PaintTest, TextureCoordinatesMatchFloorPositions)
{
    floor->transform().SetRotation(Euler({0, 90, 0}));
    for (const Vector2& uv : {Vector2(.1f, .2f), Vector2(.5f, .5f), Vector2(.9f, .7f)}) {
        const auto place = receiver->UVToWorldPosition(uv);
        ASSERT_TRUE(place);
        EXPECT_NEAR(place->normal.y, 1, 1e-3f);
        RayHit hit;
        ASSERT_TRUE(Physics::CastRayAt(*floor->Get<Collider>(), place->position + Up, -Up, hit));
        EXPECT_LT(glm::distance(hit.textureCoordinate, uv), 1e-3f);
    }
    EXPECT_FALSE(receiver->UVToWorldPosition({1.5f, .5f}));
}

TEST_F(PaintTest, SearchFindsFloorWithoutGivenColor)
{
    const Vector3 middle = receiver->UVToWorldPosition({.5f, .5f})->position + Up;
    Stamp({.5f, .5f}, 0);
    Run();
    EXPECT_FALSE(receiver->FindPositionWithDifferentColor(paints[0], middle, 0));
    EXPECT_FALSE(receiver->FindPositionWithDifferentColor(paints[0], middle, 20)) << "the whole radius has the colour";
    EXPECT_TRUE(receiver->FindPositionWithDifferentColor(paints[1], middle, 20)) << "another colour must be found";
    const auto bare = receiver->FindPositionWithDifferentColor(paints[0], middle, 40);
    ASSERT_TRUE(bare);
    const auto [u, v] = std::pair(bare->x - middle.x, bare->z - middle.z);
    EXPECT_GT(std::max(std::abs(u) / 15, std::abs(v) / 9.6f) * 512, 31) << "the position must be beside the stamp";

    EXPECT_EQ(receiver->ShareWithoutColor(paints[0], {.45f, .5f}, {.55f, .5f}), 0);
    EXPECT_EQ(receiver->ShareWithoutColor(paints[1], {.45f, .5f}, {.55f, .5f}), 1);
    EXPECT_NEAR(receiver->ShareWithoutColor(paints[0], {.5f, .5f}, {.5f, .75f}), .75f, .1f);
    Stamp({.5f, .5f}, 1);
    Run(20);
    EXPECT_EQ(receiver->ShareWithoutColor(paints[0], {.45f, .5f}, {.55f, .5f}), 1) << "new paint must be known after some frames";
}

TEST_F(PaintTest, PainterPaintsSurfaceBelowIt)
{
    const auto brush =
        Read("Painter: { m_Paint: yes, m_MaxDistance: 1, m_RaycastLayers: Default, m_SecondaryRayCount: 3, m_SecondaryRayAngle: 1 }");
    brush->transform().SetPosition(receiver->UVToWorldPosition({.5f, .5f})->position + Up * .5f);
    const auto painter = brush->Get<PaintingSystem::Painter>();
    painter->m_Color = paints[0];
    counter->m_Color = paints;
    Run(3);
    EXPECT_EQ(Count()[0], 0) << "without a brush texture, there must be no paint";
    painter->m_BrushTextures = {square};
    Run();
    EXPECT_GT(Count()[0], 64 * 64) << "secondary rays must paint beside the centre";
}
