#include "engine/data/Resources.h"
#include "engine/render/Compute.h"
#include "engine/render/Graphics.h"
#include "Pictures.h"

using namespace engine;

namespace {
void Stamp(Ref<RenderTexture> map, std::string_view shader, Ref<Texture> brush, Vector2 center, Color color, float degrees = 0)
{
    const Ref<Material> material = New<Material>(Resources::Load<Shader>(std::string("Brisel/UNLIT/UNLIT_").append(shader)));
    material->Set("_CenterAngleCutout", Vector4(center, degrees, .5f));
    Graphics::SetTarget(map);
    const Vector2 size(brush->width, brush->height), corner = center - size / 2.f;
    Graphics::DrawTexture({corner.x, corner.y, size.x, size.y}, brush, {0, 0, 1, 1}, color, material);
    Graphics::SetTarget(nullptr);
}
}

using PaintTest = PictureTest;

TEST_F(PaintTest, PaintIsStampedErasedAndCounted)
{
    const Ref<RenderTexture> map = New<RenderTexture>(64, 64);
    const Ref<Texture> brush = New<Texture>(Bitmap(16, 8, {1, 1, 1, 1}));
    const Color colors[] = {Color::FromHex(0x2f86ee), Color::FromHex(0x9355e0), Color::FromHex(0xf88d22), Color::FromHex(0x55bb3c)};
    Stamp(map, "PaintTexture", brush, {8, 4}, colors[0]); // in the upper left corner
    Stamp(map, "PaintTexture", brush, {8, 4}, colors[1]); // later ones cover earlier ones
    Stamp(map, "PaintTexture", brush, {40, 20}, colors[2], 180);
    Stamp(map, "PaintTexture", brush, {0, 64}, colors[3]); // only a quarter of the brush is on the map
    Stamp(map, "EraseTexture", New<Texture>(Bitmap(4, 4, {1, 1, 1, 1})), {40, 20}, colors[0]);

    const Bitmap painted = map->Read();
    EXPECT_TRUE(IsNear(painted.Pixel(0, 0), colors[1])) << painted.Pixel(0, 0);
    EXPECT_TRUE(IsNear(painted.Pixel(3, 63), colors[3])) << painted.Pixel(3, 63);
    EXPECT_EQ(painted.Pixel(40, 20), clear) << "erased paint must leave nothing behind";

    const Ref<ComputeShader> coverage = Resources::Load<ComputeShader>("PaintCoverage");
    const Ref<ComputeBuffer> counts = New<ComputeBuffer>(4, 4);
    coverage->Set("_Texture", map);
    coverage->Set("_Output", counts);
    coverage->Set("_BucketHues", Vector4(.591f, .741f, .083f, .301f));
    coverage->Dispatch(8, 8, 1);
    std::array<int, 4> result;
    counts->Get(result);
    EXPECT_EQ(result, (std::array{0, 128, 112, 32}));
}
