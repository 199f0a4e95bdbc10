// Checks that objects appear where the camera should show them. This finds mirrored views and wrong sides, rows and depths.
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/Renderer.h"
#include "Pictures.h"

using namespace engine;

namespace {
struct Spot {
    const char* what;
    Vector3 place;
    Color color;
};
}

using PlaceTest = PictureTest;

TEST_F(PlaceTest, ObjectsAppearWhereCameraProjectsThem)
{
    const Ref<SceneObject> eye = New<SceneObject>("Eye");
    eye->transform().SetPosition({1, 2, -6});
    eye->transform().SetEulerAngles({10, -8, 0});
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->fieldOfView = 50;

    Put("egg 0 0 0 .2 .2 .2", {-2, 2, 0}, red);
    Put("egg 0 0 0 .2 .2 .2", {1.5f, 2.6f, 1}, green);
    Put("egg 0 0 0 .2 .2 .2", {0, 1.2f, 3}, blue);           // seen through the hole
    Put("box* .8 2 .1 .01 at .9 0 0", {0, 1.2f, 2}, yellow); // a wall of two halves
    Put("egg 0 0 0 .2 .2 .2", {.9f, 1.2f, 3}, red);          // hidden by the wall
    // A mirrored F: its arms point the other way.
    Put("box .1 1 .1 .01, box .4 .1 .1 .01 at .25 .45 0, box .3 .1 .1 .01 at .2 0 0", {-1.6f, .9f, 0}, green, {-1, 1, 1});

    // A floor whose image is red in the corner of the texture's origin.
    const Ref<MeshRenderer> floor = Put("flat 1 1", {2, .2f, 0}, {1, 1, 1, 1});
    Bitmap marked(8, 8, blue);
    for (int i = 0; i < 9; ++i) {
        uint8_t* pixel = marked.At(i % 3, 7 - i / 3);
        pixel[0] = 255;
        pixel[2] = 0;
    }
    floor->sharedMaterials[0]->mainTexture = New<Texture>(marked);

    // In front of a wall: a cord around a corner, and a ray of light.
    Put("box 2 3.2 .1 .01", {-3.8f, 1.5f, 1}, blue);
    const auto draw = [](std::vector<Vector3> positions, float width, Color color, bool shines) {
        const auto line = New<SceneObject>("Line")->Add<LineRenderer>();
        line->positions = std::move(positions);
        line->startWidth = line->endWidth = width;
        line->startColor = line->endColor = color;
        line->shines = shines;
    };
    draw({{-3.9f, 2.6f, 0}, {-3.9f, .6f, 0}, {-2.9f, .6f, 0}}, .2f, {.9f, 0, 0, 1}, false);
    draw({{-3.1f, 2.6f, 0}, {-3.1f, 1.1f, 0}}, .4f, green, true);
    draw({{-3.5f, 2.2f, 0}}, .4f, green, true); // a single point draws nothing

    const Spot spots[] = {
        {"cord above its corner", {-3.9f, 1.7f, 0}, {.85f, 0, 0, 1}}, // the cord's strands differ in brightness
        {"cord beyond its corner", {-3.2f, .6f, 0}, {.85f, 0, 0, 1}},
        {"cord in its bend", {-3.82f, .68f, 0}, {.85f, 0, 0, 1}},
        {"outside the cord's bend", {-3.96f, .54f, 0}, blue},
        {"middle of the ray", {-3.1f, 1.8f, 0}, {.8f, 1, .8f, 1}},
        {"soft edge of the ray, with a little of the wall", {-3, 1.8f, 0}, {0, .86f, .32f, 1}},
        {"beside the ray", {-2.8f, 1.8f, 0}, blue},
        {"beyond the ray's end", {-3.1f, .9f, 0}, blue},
        {"ray with a single point", {-3.5f, 2.2f, 0}, blue},
        {"ball at the left", {-2, 2, 0}, red},
        {"ball at the upper right", {1.5f, 2.6f, 1}, green},
        {"ball behind the hole", {0, 1.2f, 3}, blue},
        {"ball behind the wall", {.9f, 1.2f, 3}, yellow},
        {"stem of the mirrored letter", {-1.6f, 1.1f, -.05f}, green},
        {"arm of the mirrored letter", {-1.95f, 1.35f, -.05f}, green},
        {"floor's corner with the texture's origin", {2.4f, .2f, .4f}, red},
        {"floor's right corner", {1.6f, .2f, .4f}, blue},
        {"floor's far corner", {2.4f, .2f, -.4f}, blue},
    };

    const Ref<RenderTexture> target = New<RenderTexture>(320, 180);
    for (const Display::Quality quality : {Display::Quality::Plain, Display::Quality::Full}) {
        Display::quality = quality;
        Frame::Run();
        const Bitmap window = Display::Screenshot();
        camera->target = target;
        camera->Render();
        camera->target = nullptr;
        const Bitmap own = target->Read(), file = *Bitmap::Decode(own.ToPng());
        for (const Spot& spot : spots) {
            const Vector3 at = camera->WorldToViewport(spot.place);
            ASSERT_TRUE(at.z > 0 && at.x > 0 && at.x < 1 && at.y > 0 && at.y < 1) << spot.what;
            for (const Bitmap* picture : {&window, &own, &file}) {
                const Color seen = picture->Pixel(at.x * picture->width, (1 - at.y) * picture->height);
                EXPECT_TRUE(IsNear(seen, spot.color, .2f))
                    << spot.what << ": " << seen << " in the " << (picture == &window ? "window" : "texture");
            }
            EXPECT_LT(glm::distance(camera->ViewportToWorld(at), spot.place), 1e-3f);
        }
    }
    EXPECT_LT(camera->WorldToViewport({1, 2, -9}).z, 0) << "a point behind the camera must have a negative depth";
}

TEST_F(PlaceTest, ComponentsAreToldWhenObjectBecomesVisible)
{
    struct Listener : Component {
        std::string heard;
        void OnBecameVisible() override { heard += '+'; }
        void OnBecameInvisible() override { heard += '-'; }
    };
    const Ref<Camera> camera = New<SceneObject>("Eye")->Add<Camera>();
    const Ref<MeshRenderer> ball = Put("egg 0 0 0 .2 .2 .2", {0, 0, 5}, red);
    const Ref<Listener> listener = ball->object->Add<Listener>();
    listener->SetEnabled(false);
    Display::draws = false;

    Frame::Run();
    EXPECT_EQ(listener->heard, "+");
    ball->transform().SetPosition({0, 0, -5});
    Frame::Run();
    camera->transform().SetEulerAngles({0, 180, 0});
    Frame::Run();
    camera->SetEnabled(false);
    Frame::Run();
    EXPECT_EQ(listener->heard, "+-+-");
}
