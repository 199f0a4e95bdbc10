#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/data/Scenes.h"
#include "engine/render/Display.h"
#include "game/camera/CameraControllers.h"
#include "game/camera/TrackingModules.h"
#include "game/foundation/Extensions.h"
#include "Strip.h"

using namespace engine;

namespace {
// Films the main camera: eight frames in a row, and how evenly it moved.
class CameraFilm {
public:
    void Take(const std::string& name, double seconds, const std::function<void()>& onThird = {})
    {
        constexpr int pictures = 8;
        sheets::Strip strip(4, 2);
        const int frames = static_cast<int>(seconds * 60);
        std::vector<Vector3> path;
        for (int frame = 0, taken = 0; frame <= frames; ++frame) {
            if (onThird && frame == frames / 3)
                onThird();
            Display::draws = frame * (pictures - 1) >= taken * frames;
            Run(1);
            path.push_back(Camera::Main()->transform().Position());
            if (!Display::draws)
                continue;
            strip.Add(Display::Screenshot());
            ++taken;
        }
        Display::draws = true;
        sheets::Save("camera " + name, strip.Picture());
        Judge(name, path);
    }
    void Picture(const std::string& name)
    {
        Run(2);
        sheets::Save("camera " + name, Display::Screenshot());
    }
    static inline double now = 0;

private:
    static void Run(int frames)
    {
        for (; frames > 0; --frames) {
            now += 1 / 60.;
            Frame::Run();
        }
    }
    // A jolt is a change of velocity from one frame to the next. Nobody sees one below a tenth of the top speed.
    static void Judge(const std::string& name, const std::vector<Vector3>& path)
    {
        float top = 0, jolt = 0;
        Vector3 last(0);
        for (size_t i = 1; i < path.size(); ++i) {
            const Vector3 speed = (path[i] - path[i - 1]) * 60;
            top = std::max(top, glm::length(speed));
            jolt = std::max(jolt, glm::length(speed - last));
            last = speed;
        }
        std::printf("%-12s top speed %5.2f m/s, worst jolt %3.0f %% of it\n", name.c_str(), top, top > 0 ? jolt / top * 100 : 0);
    }
};
}

// How the camera moves, as rows of frames and as numbers.
SHEET("camera")
{
    Time::SetSource([] { return CameraFilm::now; });
    Display::Open({.title = "sheet", .width = 1920, .height = 1080});
    PreparedScene::Read("Look arena")->Enter();
    CameraFilm film;
    Frame::Run();
    const Ref<Camera> view = Camera::Main();
    const Vector3 home = view->transform().Position();
    const Quaternion looks = view->transform().Rotation();
    const auto shot = [&](Vector3 offset, float fov) {
        const Ref<FixedCameraModule> made = New<SceneObject>("Shot")->Add<FixedCameraModule>();
        made->SetPosAndRot(home + offset, looks);
        made->SetFOV(fov);
        return made;
    };
    const Ref<ModularCamera> camera = view->object->Add<ModularCamera>();
    const auto usual = shot({0, 0, 0}, 29.5f), near = shot({-1.5f, -2.6f, 2.4f}, 26), far = shot({1.5f, 1, -1.5f}, 32);
    camera->LoadModule(near);
    film.Take("still", .2);
    camera->LoadModule(usual, 1.5f);
    film.Take("glide", 1.7);
    camera->LoadModule(near, 1.5f);
    film.Take("called back", 2.5, [&] { camera->LoadModule(far, 1.5f); });

    const Ref<CameraShakeModule> shake = New<SceneObject>("Shake")->Add<CameraShakeModule>();
    shake->Initialise(.2f, .4f, true);
    camera->LoadAdditiveModule(shake, .4f);
    film.Take("shake", .6);
    auto& holder = SceneObject::MakeDormant("Breath");
    FindField(*Ref<IdleMovementCameraModule>(holder.Add<IdleMovementCameraModule>()), "b_InitialisedInInspector").As<bool>() = true;
    Wake(holder);
    camera->LoadAdditiveModule(holder.Get<IdleMovementCameraModule>(), -1);
    film.Take("breathing", 8);
    camera->RemoveAdditiveModule(holder.Get<IdleMovementCameraModule>());

    // Two players run apart and together again.
    const Ref<RelativeTrackingCameraModule> tracking = New<SceneObject>("Tracking")->Add<RelativeTrackingCameraModule>();
    tracking->LoadDefaultSettings();
    RelativeTrackingCameraModuleSettings settings(dynamic_cast<const BaseTrackingCameraModuleSettings&>(*tracking->GetCurrentSettings()));
    settings.offsetDirWorld = home;
    settings.offsetDistance = glm::length(home);
    settings.translationSpeed = 3;
    settings.minFOV = 24;
    settings.maxFOV = 40;
    tracking->LoadSettings(settings);
    std::vector<Ref<SceneObject>> players;
    for (const char* name : {"Blue", "Orange"})
        players.push_back(FindRecursive(SceneRoots().front()->transform(), name)->object);
    tracking->Initialise(home, looks, players);
    tracking->SetFOV(29.5f);
    const auto runs = [](Transform& player, Vector3 there) {
        Sequence way(player.object);
        for (const Vector3& place : {there, player.Position()})
            way.Append(MoveTo(player, place, 1.5f).SetEase(Ease::InOut));
        way.SetLoops(-1);
    };
    runs(players[0]->transform(), {-3.5f, 0, 1});
    runs(players[1]->transform(), {4, 0, -1});
    camera->LoadModule(tracking, .8f);
    film.Take("players", 6);
    camera->LoadModule(usual);

    // What is in focus: the players, and nothing while a menu is open.
    Display::quality = Display::Quality::Full;
    const Ref<CameraEffectsController> effects = view->object->Add<CameraEffectsController>();
    film.Picture("in focus");
    effects->SetBlurEnabled(true);
    film.Picture("blurred");
    Time::SetSource(nullptr);
}
