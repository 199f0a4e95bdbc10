#include "game/camera/ExampleModularCameraController.h"
#include "game/camera/GenericTrackingCamera.h"
#include "tests/game/level/WrittenTest.h"
#include <SDL.h>

struct CameraTest : GameTest {
    Ref<ModularCamera> camera = New<SceneObject>("Camera")->Add<ModularCamera>();

    Ref<FixedCameraModule> Shot(Vector3 at, float fov)
    {
        const Ref<FixedCameraModule> shot = New<SceneObject>("Shot")->Add<FixedCameraModule>();
        shot->transform().SetPosition(at);
        shot->SetFOV(fov);
        return shot;
    }
    float X() const { return camera->transform().Position().x; }
};

TEST_F(CameraTest, CameraBlendsFromCurrentPositionToMovingView)
{
    const auto first = Shot({0, 0, 0}, 40), second = Shot({10, 0, 0}, 60), third = Shot({20, 0, 0}, 20);
    EXPECT_EQ(camera->LoadModule(first, 5), 0) << "the first view needs no blend";
    Run();
    EXPECT_EQ(camera->LoadModule(second, 1), 1);
    Run(31); // the first frame still shows the start
    EXPECT_NEAR(X(), 5, .01);
    EXPECT_NEAR(camera->Camera()->fieldOfView, 50, .1);
    Time::scale = 0;
    Run();
    const float paused = X();
    Run(30);
    EXPECT_EQ(X(), paused);
    Time::scale = 1;

    camera->LoadModule(third, 1);
    Run(31);
    EXPECT_NEAR(X(), (paused + 20) / 2, .2) << "the blend must start at the current position, not at the first view";
    third->transform().SetPosition({30, 0, 0});
    Run(40);
    EXPECT_EQ(X(), 30);
    EXPECT_EQ(camera->CurrentModule(), third);
    EXPECT_FALSE(first->Loaded());
}

TEST_F(CameraTest, CameraBlendStartsAtPositionSetInSameFrame)
{
    const auto first = Shot({5, 0, 0}, 40), second = Shot({10, 0, 0}, 60), far = Shot({100, 0, 0}, 60);
    camera->LoadModule(first);
    camera->LoadModule(second, 1);
    Run();
    EXPECT_EQ(X(), 5);
    camera->SetValuesFromModule(*far);
    camera->LoadModule(second, 1);
    Run();
    EXPECT_EQ(X(), 100);
}

TEST_F(CameraTest, CameraHandlesViewReloadedOrDestroyedDuringBlend)
{
    const auto first = Shot({0, 0, 0}, 40), second = Shot({10, 0, 0}, 60);
    camera->LoadModule(first);
    camera->LoadModule(first, .5f); // levels load their usual view after the introduction, even if it is loaded already
    Run(60);
    EXPECT_TRUE(first->Loaded());
    camera->LoadModule(second, 1);
    Run(10);
    Destroy(second->object);
    Run(5);
    EXPECT_EQ(X(), 0);

    const auto third = Shot({20, 0, 0}, 60), fourth = Shot({30, 0, 0}, 60);
    camera->LoadModule(third, 1);
    Run(10);
    Destroy(first->object);
    Run();
    camera->LoadModule(fourth, .5f);
    Run(40);
    EXPECT_EQ(X(), 30);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

struct ControlledCameraTest : CameraTest {
    Ref<MinigameCameraBase> control;

    ControlledCameraTest()
    {
        auto& holder = SceneObject::MakeDormant("Control");
        control = holder.Add<MinigameCameraBase>();
        FindField(*control, "m_Camera").As<Ref<ModularCamera>>() = camera;
        FindField(*control, "m_StartModule").As<Ref<BaseCameraModule>>() = Shot({0, 0, 0}, 60);
        const auto post = camera->object->Add<PostBehaviour>();
        post->profile = New<PostProfile>();
        FindField(*control, "m_CameraEffectsController").As<Ref<CameraEffectsController>>() =
            camera->object->Add<CameraEffectsController>();
        Wake(holder);
        Run();
    }
    CameraEffectsController& Effects() { return *camera->object->Get<CameraEffectsController>(); }
    float Offset() { return glm::length(camera->transform().Position()); }
};

TEST_F(ControlledCameraTest, CameraShakeRunsInRealTimeAndIsRemoved)
{
    Time::scale = 0;
    control->ShakeBig();
    Run(2);
    EXPECT_NEAR(Offset(), .2, .02);
    Run(11);
    EXPECT_NEAR(Offset(), .1, .02);
    EXPECT_EQ(camera->NonAdditivePosition(), Vector3(0));
    Run(14);
    EXPECT_EQ(Offset(), 0);
    EXPECT_FALSE(Find<CameraShakeModule>());

    const auto usual = control->CreateModule<CameraShakeModule>();
    usual->InitialiseDefault();
    control->LoadAdditiveModule(usual);
    Run(2);
    EXPECT_NEAR(Offset(), .1, .02);
    Run(20);
    EXPECT_EQ(Offset(), 0);
}

TEST_F(ControlledCameraTest, CameraFocusesOnPointOfInterest)
{
    const auto ape = New<SceneObject>("Ape"), lost = New<SceneObject>("Lost");
    ape->transform().SetPosition({0, 0, 10});
    lost->transform().SetPosition({0, 0, -4});
    control->AddPointOfInterest(&ape->transform());
    control->AddPointOfInterest(&lost->transform()); // behind the camera
    Run(12);
    EXPECT_NEAR(Effects().DepthOfFieldSettings().focusDistance, 9.975, .001);
    EXPECT_NEAR(Effects().DepthOfFieldSettings().aperture, .1253, .0001);

    Effects().SetBlurEnabled(true);
    ape->transform().SetPosition({0, 0, 20});
    Run(12);
    EXPECT_LT(camera->object->Get<PostBehaviour>()->profile->depthOfField.focusDistance, 1) << "the background of menus must be blurred";
    Effects().SetBlurEnabled(false);
    EXPECT_NEAR(Effects().DepthOfFieldSettings().focusDistance, 9.975, .001);
    Run(12);
    EXPECT_NEAR(Effects().DepthOfFieldSettings().focusDistance, 19.99, .01);
}

TEST_F(ControlledCameraTest, CameraFocusIsResetAfterMenuBlur)
{
    const float usual = Effects().DepthOfFieldSettings().focusDistance;
    DepthOfField near = Effects().DepthOfFieldSettings();
    near.focusDistance = 3;
    Effects().SmoothChangeDepthOfFieldSettings(near, .5f);
    RunSeconds(1);
    EXPECT_EQ(Effects().DepthOfFieldSettings().focusDistance, 3);
    near.focusDistance = 2;
    Effects().SmoothChangeDepthOfFieldSettings(near, 1);
    Effects().SetBlurEnabled();
    RunSeconds(1);
    Effects().SetBlurDisabled();
    Run();
    EXPECT_EQ(camera->object->Get<PostBehaviour>()->profile->depthOfField.focusDistance, usual);

    Effects().SetDepthOfFieldSettings(near);
    Effects().Reset();
    EXPECT_EQ(Effects().DepthOfFieldSettings().focusDistance, usual);
}

TEST_F(ControlledCameraTest, PointOfInterestViewKeepsCameraPosition)
{
    const auto ape = New<SceneObject>("Ape");
    ape->transform().SetPosition({3, 3, 4});
    camera->CurrentModule()->SetPosAndRot({3, 0, 0}, Quaternion(1, 0, 0, 0));
    Run();
    control->ShakeBig();
    Run(2);
    const Ref<FixedCameraModule> view = control->CreatePOIModule(ape->transform(), 30);
    EXPECT_EQ(view->GetPosition(), Vector3(3, 0, 0)) << "the view must not include the shake";
    EXPECT_EQ(view->GetFOV(), 30);
    EXPECT_LT(Angle(view->transform().Forward(), Vector3(0, 1, 1)), .1f) << "the view must look at a point one metre above the feet";
}

TEST_F(ControlledCameraTest, FadeOverlayTurnsBlackAndBack)
{
    auto& holder = SceneObject::MakeDormant("Fade");
    SceneObject& black = SceneObject::MakeDormant("Black", &holder);
    black.Add<Rectangle>();
    black.Add<Canvas>();
    const Ref<Image> image = black.Add<Image>();
    const auto fade = holder.Add<FadeOverlayAdditiveModule>();
    FindField(*fade, "b_InitialisedInInspector").As<bool>() = true;
    Wake(holder);
    fade->Initialise(1, .5f, 1);
    control->LoadAdditiveModule(fade);
    for (const auto& [seconds, alpha] : {std::pair{.5, .5}, {.75, 1.}, {.75, .5}, {1., 0.}}) {
        RunSeconds(seconds);
        EXPECT_NEAR(image->color.a, alpha, .03);
    }
    fade->TriggerFadeIn(); // the image is not black, so there is nothing to fade in from
    RunSeconds(.2);
    EXPECT_EQ(image->color.a, 0);
    fade->TriggerFade();
    RunSeconds(.5);
    fade->TriggerFadeIn();
    RunSeconds(.25);
    EXPECT_NEAR(image->color.a, .75, .03);
    control->RemoveAdditiveModule(fade);
    EXPECT_FALSE(black.Get<Canvas>()->IsEnabled());
}

TEST_F(ControlledCameraTest, FocusDistanceStaysPositiveForNearObject)
{
    const auto nose = New<SceneObject>("Nose");
    nose->transform().SetPosition({0, 0, .3f});
    control->AddPointOfInterest(&nose->transform());
    Run(12);
    EXPECT_GT(Effects().DepthOfFieldSettings().focusDistance, 0);
}

struct TrackingCameraTest : GameTest {
    Ref<RelativeTrackingCameraModule> view = New<SceneObject>("View")->Add<RelativeTrackingCameraModule>();
    Ref<SceneObject> left = New<SceneObject>("Left"), right = New<SceneObject>("Right");

    TrackingCameraTest()
    {
        left->transform().SetPosition({-3, 0, 0});
        right->transform().SetPosition({3, 0, 0});
        view->Initialise({0, 0, -10}, Quaternion(1, 0, 0, 0), {left, right});
        RelativeTrackingCameraModuleSettings settings;
        settings.offsetDirWorld = {0, 0, -1};
        settings.offsetDistance = 10;
        settings.translationSpeed = settings.rotSpeed = 5;
        settings.enableZoom = true;
        settings.maxFOVDistance = 7.9f;
        view->LoadSettings(settings);
    }
    float X() const { return view->transform().Position().x; }
};

TEST_F(TrackingCameraTest, TrackingCameraCentersObjectsAndAdaptsZoom)
{
    RunSeconds(3);
    EXPECT_NEAR(X(), 0, .01);
    EXPECT_NEAR(view->GetFOV(), 27 + 73 * 2 / 6.9, .1);
    view->UpdateTrackedObjectWeight(right, .5f);
    view->Initialise({right, left});
    EXPECT_EQ(view->GetTrackingString(), "Tracked objects={Right:0.500, Left:1.000, }");
    view->UpdateTrackedObjectWeight(right, 1);
    view->Initialise({left, right});
    view->SmoothRemoveTrackedObject(left);
    EXPECT_FALSE(view->IsTrackingObject(left));
    EXPECT_EQ(view->TrackedObjectCount(), 2);
    EXPECT_EQ(view->GetTrackingString(), "Tracked objects={Left:1.000, Right:1.000, }");
    float fastest = 0;
    for (int frame = 0; frame < 240; ++frame) {
        const float before = X();
        Run();
        fastest = std::max(fastest, X() - before);
    }
    EXPECT_LT(fastest * 60, 6) << "metres per second: the camera must not jump";
    EXPECT_NEAR(X(), 3, .01);
    EXPECT_EQ(view->TrackedObjectCount(), 1);
}

TEST_F(TrackingCameraTest, TrackingCameraHandlesLimitsAndDestroyedObjects)
{
    auto settings = view->GetCurrentSettings();
    auto& values = dynamic_cast<RelativeTrackingCameraModuleSettings&>(*settings);
    values.clampXAxis = true;
    values.clampXMinMax = {-1, 1};
    values.lockZAxis = true;
    view->LoadSettings(values);
    Destroy(left);
    right->transform().SetPosition({6, 2, 5});
    RunSeconds(3);
    EXPECT_EQ(X(), 1);
    EXPECT_NEAR(view->transform().Position().y, 2, .01);
    EXPECT_EQ(view->transform().Position().z, -10);
    EXPECT_NEAR(Angle(view->transform().Forward(), Vector3(5, 0, 15)), 0, .5);

    view->RemoveAllTrackedObjects();
    const Vector3 last = view->transform().Position();
    RunSeconds(1);
    EXPECT_EQ(view->transform().Position(), last);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TrackingCameraTest, TrackingCameraClampsPitchAndLocksYaw)
{
    RelativeTrackingCameraModuleSettings settings;
    settings.enableTranslation = false;
    settings.rotSpeed = 5;
    settings.noLocalYRotation = settings.clampPitch = true;
    settings.pitchMaxDeg = 30;
    view->LoadSettings(settings);
    view->Initialise({right});
    for (const auto& [height, pitch] : {std::pair{5.f, 26.6f}, {-5.f, -26.6f}, {-9.f, -26.6f}}) {
        right->transform().SetPosition({8, height, 0});
        RunSeconds(3);
        const Vector3 forward = view->transform().Forward();
        EXPECT_NEAR(forward.x, 0, 1e-3f);
        EXPECT_NEAR(glm::degrees(std::asin(forward.y)), pitch, .1f) << height;
    }
}

TEST_F(TrackingCameraTest, FollowCameraMovesBackForDistantObjects)
{
    const auto back = New<SceneObject>("Back")->Add<FollowTrackingCameraModule>();
    back->Initialise({left, right});
    FindField(*back, "m_ZoomWithTranslation").As<bool>() = true;
    const auto place = [&] {
        back->SetPosAndRotToTarget();
        return back->GetPosition();
    };
    EXPECT_LT(glm::distance(place(), Vector3(0, 0, -6)), .01f);
    back->RemoveTrackedObject(left);
    EXPECT_LT(glm::distance(place(), Vector3(3, 0, 0)), .01f);
    back->RemoveTrackedObjectByIndex(1);
    EXPECT_TRUE(back->IsTrackingObject(right)) << "an invalid index must remove nothing";
    back->RemoveTrackedObjectByIndex(0);
    EXPECT_EQ(back->TrackedObjectCount(), 0);
}

TEST_F(TrackingCameraTest, FixedLookAtCameraOnlyRotates)
{
    const auto fixed = New<SceneObject>("Fixed")->Add<FixedLookAtCameraModule>();
    fixed->Initialise({0, 0, -10}, Quaternion(1, 0, 0, 0), {right});
    fixed->LoadDefaultSettings();
    RunSeconds(1);
    BaseTrackingCameraModuleSettings settings;
    settings.rotSpeed = 5;
    settings.enableZoom = true;
    fixed->LoadSettings(settings);
    const float fov = fixed->GetFOV();
    RunSeconds(3);
    EXPECT_EQ(fixed->transform().Position(), Vector3(0, 0, -10));
    EXPECT_EQ(fixed->GetFOV(), fov);
    EXPECT_NEAR(Angle(fixed->transform().Forward(), Vector3(3, 0, 10)), 0, .5);
}

TEST_F(TrackingCameraTest, GenericTrackingCameraReturnsAfterEvents)
{
    SceneObject& holder = SceneObject::MakeDormant("Camera");
    const Ref<GenericTrackingCamera> camera = holder.Add<GenericTrackingCamera>();
    holder.transform().SetPosition({0, 0, -10});
    Wake(holder);
    EXPECT_TRUE(holder.Get<Camera>()->IsEnabled());
    const auto place = [&] { return camera->transform().Position(); };
    BREvents::Raise(CameraEvents::TrackGameObject{.ObjectToTrack = right});
    RunSeconds(8);
    const Vector3 home(0, 0, -10);
    EXPECT_EQ(place(), home) << "a tracked object must only rotate the camera";
    EXPECT_LT(Angle(camera->transform().Forward(), right->transform().Position() - home), .5f);

    BREvents::Raise(CameraEvents::CameraShake{.Intensity = .1f, .Duration = .3f});
    Run(3);
    EXPECT_NE(place(), home);
    RunSeconds(1);
    EXPECT_LT(glm::distance(place(), home), .01f);

    const Vector3 start = place();
    BREvents::Raise(CameraEvents::PointOfInterestEvent{
        .poiVars = {
            .interestDuration = 2, .returnDuration = 1, .interestMoveTo = {0, 20, 0}, .translationRate = 2, .returnTranslationRate = 2}});
    RunSeconds(1.9);
    EXPECT_GT(place().y, 15);
    RunSeconds(1);
    EXPECT_FALSE(Logged("POI ended"));
    RunSeconds(.2);
    EXPECT_TRUE(Logged("POI ended"));
    EXPECT_LT(glm::distance(place(), start), .01f);

    TrackingCameraModuleSettings besideRight = camera->Settings();
    besideRight.followTransform = right->transform();
    camera->LoadSettings(besideRight);
    BREvents::Raise(CameraEvents::FollowSingleGameObject{.ObjectToTrack = left->transform()});
    RunSeconds(2);
    EXPECT_LT(glm::distance(place(), left->transform().Position()), .1f);
    BREvents::Raise(CameraEvents::StopFollowSingleGameObject());
    EXPECT_LT(glm::distance(place(), right->transform().Position()), .1f) << "the change must be immediate";
    BREvents::Raise(CameraEvents::StopFollowSingleGameObject()); // once too often
    Run();

    camera->SetTranslationEnabled(false);
    camera->SetZoomEnabled(true);
    camera->SetZoomMode(GenericTrackingCamera::ZoomMode::TRANSLATION);
    const Vector3 stays = place();
    const float fov = camera->GetFOV();
    const Vector3 looked = camera->transform().Forward();
    right->transform().SetPosition({-30, 0, 30});
    RunSeconds(1);
    EXPECT_EQ(place(), stays);
    EXPECT_GT(Angle(camera->transform().Forward(), looked), 5) << "the camera must still rotate";
    EXPECT_EQ(camera->GetFOV(), fov);
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(TrackingCameraTest, GenericTrackingCameraZoomsInAnyDirection)
{
    for (const float turn : {0.f, 90.f}) {
        const Quaternion rotation = Euler(0, turn, 0);
        SceneObject& holder = SceneObject::MakeDormant("Camera");
        holder.Add<Camera>()->SetEnabled(false);
        const Ref<GenericTrackingCamera> camera = holder.Add<GenericTrackingCamera>();
        holder.transform().SetPosition(rotation * Vector3(0, 0, -10));
        holder.transform().SetRotation(rotation);
        Wake(holder);
        EXPECT_FALSE(holder.Get<Camera>()->IsEnabled()) << "the level's setting must be kept";
        camera->SetRotationEnabled(false);
        camera->SetTranslationEnabled(false);
        camera->SetZoomEnabled(true);
        left->transform().SetPosition(rotation * Vector3(3, 0, 0));
        right->transform().SetPosition(rotation * Vector3(5, 0, 0));
        camera->AddToTrackedObjects(left);
        camera->AddToTrackedObjects(right);
        RunSeconds(3);
        EXPECT_NEAR(camera->GetFOV(), 27 + 73 * 4 / 9., .1) << turn;
        Destroy(holder);
    }
}

TEST_F(TrackingCameraTest, GenericTrackingCameraCanBeCalledBackAndStunned)
{
    SceneObject& holder = SceneObject::MakeDormant("Camera");
    const Ref<GenericTrackingCamera> camera = holder.Add<GenericTrackingCamera>();
    const Vector3 home(0, 0, -10);
    holder.transform().SetPosition(home);
    Wake(holder);
    BREvents::Raise(CameraEvents::StopPointOfInterestEvent()); // the camera has not left its position
    EXPECT_FALSE(Logged("POI ended"));
    BREvents::Raise(
        CameraEvents::PointOfInterestEvent{.poiVars = {.interestDuration = 9, .interestMoveTo = {0, 20, 0}, .translationRate = 2}});
    RunSeconds(1);
    EXPECT_GT(camera->GetPosition().y, 10);
    BREvents::Raise(CameraEvents::StopPointOfInterestEvent());
    EXPECT_EQ(camera->GetPosition(), home);

    const auto turned = [&] {
        const Vector3 before = camera->transform().Forward();
        RunSeconds(.2);
        return Angle(before, camera->transform().Forward());
    };
    BREvents::Raise(CameraEvents::TrackGameObject{.ObjectToTrack = right});
    EXPECT_GT(turned(), 1);
    camera->SetShakeStunsCamera(true);
    BREvents::Raise(CameraEvents::CameraShake{.Intensity = .1f, .Duration = .3f});
    EXPECT_EQ(turned(), 0);
    RunSeconds(.1);
    EXPECT_LT(glm::distance(camera->GetPosition(), home), 1e-4f);
    EXPECT_GT(turned(), 1);
    BREvents::Raise(CameraEvents::UntrackGameObject{.ObjectToTrack = right});
    EXPECT_FALSE(camera->IsTrackingObject(right));
}

struct WrittenCameraTest : WrittenTest {
    // A view's position, direction, width and blackness. Shakes and breathing move in any direction, but equally far.
    static std::array<float, 5> Seen(const BaseCameraModule& view)
    {
        const Vector3 forward = view.GetRotation() * Forward;
        return {glm::length(view.GetPosition()), forward.x, forward.y, view.GetFOV(), view.object->InChildren<Image>()->color.a};
    }
    static bool IsSame(const BaseCameraModule& one, const BaseCameraModule& other)
    {
        return std::ranges::equal(Seen(one), Seen(other), [](float a, float b) { return std::abs(a - b) < 1e-3f; });
    }
};

TEST_F(WrittenCameraTest, CopiedCameraSettingsGiveSameView)
{
    struct Row {
        std::string kind, tuned, place;
    };
    const std::string turning = "m_Settings: { rotLerpMode: CURVE, rotCurveMin: 2, rotCurveMax: 9, lookAtOffset: 0 1 0, "
                                "noLocalYRotation: yes, clampPitch: yes, pitchMaxDeg: 5, enableZoom: yes, useLocalYZoomDistance: yes }";
    for (const auto& [kind, tuned, place] : {
             Row{"FixedCameraModule", "", "at: 1 2 3, turn: 10 20 0, "},
             Row{"IntroCameraModule", "", "at: 1 2 3, turn: 10 20 0, "},
             Row{"CameraShakeModule", "m_Duration: 2, m_Intensity: .5, m_DampingCurve: [1, .2 in 1]"},
             Row{"FadeOverlayAdditiveModule", "m_FadeOutDuration: .5, m_FadeInDelay: .2, m_FadeInDuration: .4, m_FadeCurve: [.3, 1 in 1]"},
             Row{"IdleMovementCameraModule", "m_Magnitude: .5, m_NewPositionInterval: 2, m_NewPositionIntervalRandomDeviation: 0, "
                                             "m_RelativePositionCurve: [0, .6 in 1]"},
             Row{"FollowTrackingCameraModule", "m_FollowTransform: /Cart, " + turning},
             Row{"RelativeTrackingCameraModule", "m_OffsetDirWorld: 0 1 0, m_OffsetDistance: 6, " + turning},
             Row{"TrackingCameraModule", "m_FollowTransform: /Cart, " + turning},
             Row{"TrackingCameraModule", "m_TranslationMode: TRACKED_RELATIVE, m_OffsetDirWorld: 0 1 0, m_OffsetDistance: 6, "
                                         "m_ZoomMode: TRANSLATION, m_Settings: { enableZoom: yes }"},
             Row{"FixedLookAtCameraModule", turning},
         }) {
        SCOPED_TRACE(kind);
        const auto written = [&](const std::string& where, const std::string& fields) {
            return "{ " + where + kind + ": { b_InitialisedInInspector: yes, " + fields +
                   " }, /Black: { Rectangle: , Canvas: , Image: } }\n";
        };
        const auto level = Read("/Ape: { at: 4 3 5 }\n/Cart: { at: 2 1 0 }\n/Tuned: " + written(place, tuned) +
                                "/Learns: " + written("", "") + "/Plain: " + written("", ""));
        const auto view = [&](const char* name) { return level->transform().Find(name)->object->Get<BaseCameraModule>(); };
        const std::array all{view("Tuned"), view("Learns"), view("Plain")};
        all[1]->LoadSettings(*all[0]->GetCurrentSettings());
        const Ref<ModularCamera> camera = New<SceneObject>("Camera")->Add<ModularCamera>();
        for (const Ref<BaseCameraModule>& each : all)
            if (const auto tracking = each.As<BaseTrackingCameraModule>())
                tracking->Initialise({level->transform().Find("Ape")->object});
            else if (const auto additive = each.As<BaseAdditiveCameraModule>())
                camera->LoadAdditiveModule(additive, -1);
        int learned = 0, plain = 0; // frames in which `Learns` and `Plain` show the same view as `Tuned`
        for (int frame = 0; frame < 80; ++frame) {
            Run();
            learned += IsSame(*all[1], *all[0]);
            plain += IsSame(*all[2], *all[0]);
        }
        EXPECT_EQ(learned, 80);
        EXPECT_LT(plain, 80) << "without the settings, the view must differ";
    }
}

TEST_F(WrittenCameraTest, KeysSwitchCameraViews)
{
    const auto level = Read(R"(/View: { ModularCamera: }
/Start: { at: 0 0 -10, FixedCameraModule: }
/Near: { at: 0 0 -3, FixedCameraModule: }
/Far: { at: 0 0 -30, FixedCameraModule: }
/Breath: { IdleMovementCameraModule: { b_InitialisedInInspector: yes } }
/Ape: { at: 8 10 5, CameraTrackedObject: }
/Ball: { at: -50 0 0, CameraTrackedObject: }
/Cup: { at: 0 0 50, CameraTrackedObject: }
/Wall: { at: 0 50 0, CameraTrackedObject: { b_TrackOnStart: no } }
/Control: { ExampleModularCameraController: { m_Camera: /View, m_StartModule: /Start, m_StartAdditiveModule: /Breath, m_FixedLookAt: /Near, m_FollowTracking: /Far } })");
    SDL_InitSubSystem(SDL_INIT_EVENTS);
    const Ref<ModularCamera> camera = Find<ModularCamera>();
    const auto press = [&](SDL_Keycode key, double seconds) {
        SDL_Event event{};
        event.key.keysym.sym = key;
        for (const Uint32 type : {SDL_KEYDOWN, SDL_KEYUP}) {
            event.key.type = type;
            SDL_PushEvent(&event);
        }
        Run();
        RunSeconds(seconds);
        return camera->NonAdditivePosition();
    };
    Run();
    EXPECT_EQ(press(SDLK_1, 0), Vector3(0, 0, -3)) << "the change must be immediate";
    EXPECT_NEAR(press(SDLK_2, 1).z, -16.5f, .5f) << "the blend must be halfway";
    EXPECT_EQ(press(SDLK_7, 3.1), Vector3(0, 0, -10));

    const Ref<BaseCameraModule> breath = Find<IdleMovementCameraModule>();
    EXPECT_TRUE(breath->Loaded());
    press(SDLK_5, 0);
    EXPECT_FALSE(breath->Loaded());
    press(SDLK_5, 0);
    EXPECT_TRUE(breath->Loaded());

    Call(*level->transform().Find("Ball")->object, "UntrackMe");
    Destroy(level->transform().Find("Cup")->object);
    EXPECT_EQ(press(SDLK_4, 2), Vector3(2, 10, 5));
    EXPECT_LT(Angle(camera->transform().Forward(), Right), 1) << "only the ape must still be tracked";
    press(SDLK_1, 0);
    press(SDLK_4, 2);
    EXPECT_EQ(FindAll<TrackingCameraModule>().size(), 1u) << "the tracking view must be created only once";
}
