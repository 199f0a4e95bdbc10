#include "engine/data/Bones.h"
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/Portrait.h"
#include "engine/render/Projector.h"
#include "engine/render/Surroundings.h"
#include "Pictures.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace engine;

namespace {
Bitmap FourCorners()
{
    Bitmap bitmap(4, 4, blue);
    bitmap.At(0, 0)[0] = 255; // upper left: magenta
    bitmap.At(3, 3)[1] = 255; // lower right: cyan
    return bitmap;
}

void ExpectFromAbove(float height, const std::vector<std::tuple<const char*, Vector3, Color>>& spots)
{
    const Ref<SceneObject> eye = New<SceneObject>("Eye");
    eye->transform().SetPosition({0, height, 0});
    eye->transform().SetEulerAngles({90, 0, 0});
    const Ref<Camera> camera = eye->Add<Camera>();
    for (const Display::Quality quality : {Display::Quality::Plain, Display::Quality::Full}) {
        Display::quality = quality;
        Frame::Run();
        const Bitmap picture = Display::Screenshot();
        for (const auto& [what, place, color] : spots) {
            const Vector3 at = camera->WorldToViewport(place);
            EXPECT_TRUE(IsNear(picture.Pixel(at.x * picture.width, (1 - at.y) * picture.height), color, .2f)) << what;
        }
    }
}
}

TEST_F(PictureTest, ImageKeepsRowOrderThroughTexturesAndFiles)
{
    const Bitmap original = FourCorners();
    const Bitmap back = New<Texture>(original)->Read();
    EXPECT_EQ(back.pixels, original.pixels);
    EXPECT_EQ(Bitmap::Decode(back.ToPng())->pixels, original.pixels);

    auto target = New<RenderTexture>(4, 4);
    Graphics::Copy(New<Texture>(original), target);
    EXPECT_EQ(target->Read().pixels, original.pixels);
    EXPECT_EQ(target->Read({2, 2, 2, 2}).Pixel(1, 1), (Color{0, 1, 1, 1}));
}

TEST_F(PictureTest, DrawTextureFillsGivenPixels)
{
    auto target = New<RenderTexture>(16, 8);
    target->Clear(clear);
    Graphics::SetTarget(target);
    Graphics::DrawTexture({2, 1, 4, 4}, New<Texture>(FourCorners()));
    Graphics::DrawTexture({10, 4, 2, 2}, nullptr, {0, 0, 1, 1}, red);
    Graphics::SetTarget(nullptr);
    const Bitmap seen = target->Read();
    EXPECT_EQ(seen.Pixel(2, 1), (Color{1, 0, 1, 1}));
    EXPECT_EQ(seen.Pixel(5, 4), (Color{0, 1, 1, 1}));
    EXPECT_EQ(seen.Pixel(10, 4), red);
    EXPECT_EQ(seen.Pixel(12, 6), clear);
}

TEST_F(PictureTest, ProjectorPaintsOnlySelectedLayers)
{
    Put("box 8 1 8 .01", {0, -.5f, 0}, yellow);
    Put("box .5 .5 .5 .01", {.5f, .25f, 0}, green)->object->layer = Layer("UI");

    const Ref<SceneObject> lamp = New<SceneObject>("Lamp");
    lamp->transform().SetPosition({0, 3, 0});
    lamp->transform().SetEulerAngles({90, 0, 0});
    const Ref<Projector> projector = lamp->Add<Projector>();
    projector->onto = {~LayerMask::Of({"UI"}).bits};
    projector->material()->Set("_ShadowTex", New<Texture>(Bitmap(4, 4, Color(1, 1, 1))));
    projector->material()->color = red;

    ExpectFromAbove(4, {{"inside the projection", {-.5f, 0, .5f}, red},
                        {"outside the projection", {-1.5f, 0, 0}, yellow},
                        {"on a layer that the projector ignores", {.5f, .5f, 0}, green}});
}

TEST_F(PictureTest, GroundSignsShowThroughLowObjectsButNotCharacters)
{
    Put("box 8 1 8 .01", {0, -.5f, 0}, yellow);
    Put("box 6 .02 1 .001", {0, .02f, 0}, red)->showsThrough = 1;
    Put("box .5 .6 2 .01", {-2, .3f, 0}, green);
    Put("box .5 2 2 .01", {0, 1, 0}, green);
    Put("box .5 .6 2 .01", {2, .3f, 0}, blue)->object->Add<Bones>();
    const Ref<MeshRenderer> moved = Put("box 1 .02 1 .001", {6, 0, 0}, red);
    moved->showsThrough = 1;
    moved->propertyBlock.Set("_DrawOffset", Vector4(0, 0, 2, 0));

    ExpectFromAbove(8, {{"sign with nothing in front", {1, 0, 0}, red},
                        {"sign behind a low object", {-2, .6f, 0}, red},
                        {"low object beside the sign", {-2, .6f, .8f}, green},
                        {"tall object in front of the sign", {0, 2, 0}, green},
                        {"character in front of the sign", {2, .6f, 0}, blue},
                        {"sign with only the sky behind it", {6, 0, 2}, red}});
}

TEST_F(PictureTest, ParticlesChangeColorOverLifetime)
{
    double now = 0;
    Time::SetSource([&] { return now += .05; });
    New<SceneObject>("Eye")->Add<Camera>();
    const Ref<SceneObject> effect = New<SceneObject>("Effect");
    effect->transform().SetPosition({0, 0, 3});
    const Ref<ParticleSystem> one = effect->Add<ParticleSystem>();
    one->burst = 1;
    one->startSize = 1;
    one->colorOverLifetime.keys = {{0, red}, {.4f, red}, {.6f, green}};
    const auto seen = [](int frames) {
        for (int i = 0; i < frames; ++i)
            Frame::Run();
        const Bitmap picture = Display::Screenshot();
        return picture.Pixel(picture.width / 2, picture.height / 2);
    };
    const Color young = seen(5), old = seen(11);
    EXPECT_GT(young.r, 3 * young.g) << young;
    EXPECT_GT(old.g, 1.5f * old.r) << old;
    Time::SetSource(nullptr);
}

TEST_F(PictureTest, PortraitDoesNotDependOnCurrentLevel)
{
    const Ref<MeshRenderer> thing = Put("egg 0 0 0 .5 .5 .5", {0, 0, 0}, yellow);
    thing->sharedMaterials[0]->Set("_Glow", 0.f);
    const Ref<SceneObject> level = New<SceneObject>("Level");
    level->transform().SetPosition({1, 1, 1});
    level->Add<Light>();
    level->Add<Surroundings>()->canopy = Resources::Load<Texture>("shadow:canopies/Fronds");
    for (const Display::Quality quality : {Display::Quality::Plain, Display::Quality::Full}) {
        Display::quality = quality;
        level->SetActive(false);
        const Bitmap before = Portrait::Of(*thing->object);
        EXPECT_EQ(before.Pixel(before.width / 2, before.height / 2).a, 1) << "the portrait must show the object";
        level->SetActive(true);
        EXPECT_EQ(Portrait::Of(*thing->object).pixels, before.pixels);
    }
}

// GPU drivers take many frames to compile a shader program, which everybody would notice in the middle of a game.
TEST_F(PictureTest, ObjectsShownLaterCompileNoShaders)
{
    Display::quality = Display::Quality::Full;
    New<SceneObject>("Eye")->Add<Camera>();
    New<SceneObject>("Day")->Add<Surroundings>()->canopy = Resources::Load<Texture>("shadow:canopies/Fronds");
    Put("box 1 1 1 .1", {-1, 0, 5}, red);
    const Ref<SceneObject> sign = Put("box 1 1 1 .1", {1, 0, 5}, blue)->object, night = New<SceneObject>("Night");
    sign->Get<MeshRenderer>()->showsThrough = 1;
    night->Add<Surroundings>();
    night->Add<Light>();
    for (const Ref<SceneObject>& later : {sign, night})
        later->SetActive(false);
    Frame::Run();
    const int compiled = Shader::compileCount;
    for (const Ref<SceneObject>& later : {sign, night}) {
        later->SetActive(true);
        Frame::Run();
        EXPECT_EQ(Shader::compileCount, compiled) << later->name;
    }
}

TEST(PictureShaders, ChangedShadersReloadWhileInUse)
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("shaders" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "shaders");
    const auto write = [&](const char* text) { std::ofstream(folder / "shaders/tuned.glsl") << text; };
    const std::string before = Files::SetContent(folder);
    write("uniform float _Size; //= 1\n");
    const Ref<Shader> shader = Shader::Load("tuned"), variant = shader->With("FUR");
    write("uniform float _Size; //= 2\n");
    EXPECT_EQ(Shader::ReloadAll(), std::vector<std::string>{"tuned"}) << "only the changed shader has a file here, so only it may reload";
    Files::SetContent(before);
    std::filesystem::remove_all(folder);
    for (const Ref<Shader>& one : {shader, variant})
        EXPECT_EQ(one->FindProperty("_Size")->start, std::vector<float>{2});
}

TEST(PicturePhotos, OversizedSlowAndInvalidPhotosAreRefused)
{
    const Bytes photo = Bitmap(64, 48, {.8f, .5f, .2f, 1}).ToJpeg();
    EXPECT_TRUE(Bitmap::IsQuickJpeg(photo, 64));
    EXPECT_FALSE(Bitmap::IsQuickJpeg(photo, 63));
    EXPECT_FALSE(Bitmap::IsQuickJpeg(Bitmap(64, 48).ToPng(), 64));
    for (size_t length : {0, 1, 3, 20, 150}) // truncated anywhere
        EXPECT_FALSE(Bitmap::IsQuickJpeg({photo.data(), length}, 64)) << length;

    const uint8_t scanStart[] = {0xff, 0xda};
    const auto scan = std::search(photo.begin(), photo.end(), std::begin(scanStart), std::end(scanStart));
    ASSERT_NE(scan, photo.end());
    for (const Bytes& fill : {Bytes{}, Bytes{0xff}}) { // any number of fill bytes may precede a segment
        Bytes slow(photo.begin(), photo.end() - 2);
        for (int i = 0; i < 1000; ++i) { // repeats the whole scan each time
            slow.insert(slow.end(), fill.begin(), fill.end());
            slow.insert(slow.end(), scan, photo.end() - 2);
        }
        slow.insert(slow.end(), photo.end() - 2, photo.end());
        EXPECT_FALSE(Bitmap::IsQuickJpeg(slow, 64)) << fill.size();
    }
}
