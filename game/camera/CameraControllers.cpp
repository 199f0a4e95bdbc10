#include "CameraControllers.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/foundation/D.h"
#include "game/framework/level/GameRules.h"
#include "game/framework/players/ServerPlayerManager.h"

REGISTER(BaseModularCameraController, ShakeSmall, ShakeMedium, ShakeBig)
REGISTER(PostProcessModularCameraController)
REGISTER(MinigameCameraBase, StartIntroCamera)
REGISTER(CameraTrackedObject, TrackMe, UntrackMe)
REGISTER(DOFPOI)
REGISTER(StartCameraAnimFinishedEventWrapper)

// Modules

void BaseModularCameraController::OnCreate()
{
    if (m_Camera)
        return;
    Log::Write(LogKind::Warning, "No camera assigned to modular camera controller: " + object->name, this);
    SetEnabled(false);
    Destroy(this);
}

void BaseModularCameraController::OnEnable()
{
    BREvents::AddListener(this, &BaseModularCameraController::OnTrackObject);
    BREvents::AddListener(this, &BaseModularCameraController::OnUntrackObject);
    BREvents::AddListener(this, &BaseModularCameraController::OnShakeCamera);
}

void BaseModularCameraController::OnDisable()
{
    BREvents::RemoveListener(this, &BaseModularCameraController::OnTrackObject);
    BREvents::RemoveListener(this, &BaseModularCameraController::OnUntrackObject);
    BREvents::RemoveListener(this, &BaseModularCameraController::OnShakeCamera);
}

Ref<BaseCameraModule> BaseModularCameraController::NextOrCurrentModule() const
{
    const Ref<BaseCameraModule> next = m_Camera->NextModule();
    return next ? next : m_Camera->CurrentModule();
}

void BaseModularCameraController::LoadModule(Ref<BaseCameraModule> module, float interpolationDuration,
                                             const ValueCurve& interpolationCurve)
{
    OnModuleStartedLoading(m_Camera->LoadModule(module, interpolationDuration, interpolationCurve));
}

void BaseModularCameraController::LoadStartModules(float interpolationDuration, const ValueCurve& interpolationCurve)
{
    if (m_StartModule)
        LoadModule(m_StartModule, interpolationDuration, interpolationCurve);
    else
        Log::Write(LogKind::Warning, "No start module defined in ModularCameraContoller.", this);
    if (m_StartAdditiveModule)
        LoadAdditiveModule(m_StartAdditiveModule);
}

void BaseModularCameraController::Shake(float intensity, float duration, const ValueCurve& curve)
{
    const Ref<CameraShakeModule> shake = CreateModule<CameraShakeModule>();
    shake->Initialise(intensity, duration, true, curve);
    m_Camera->LoadAdditiveModule(shake, duration);
}

Ref<FixedCameraModule> BaseModularCameraController::CreatePOIModule(const Transform& lookAt, float fov)
{
    const Ref<FixedCameraModule> module = CreateModule<FixedCameraModule>();
    module->object->name = "POIFixedModule" + lookAt.object->name;
    const Vector3 from = m_Camera->NonAdditivePosition();
    module->SetPosAndRot(from, LookRotation(Normalize(lookAt.Position() + m_POIOffset - from)));
    module->SetFOV(fov);
    return module;
}

void BaseModularCameraController::SetObjectTracked(Ref<SceneObject> target, bool track)
{
    const auto at = std::ranges::find(m_TrackedObjects, target);
    if ((at != m_TrackedObjects.end()) == track)
        return;
    if (track)
        m_TrackedObjects.push_back(target);
    else
        m_TrackedObjects.erase(at);
    TrackedObjectsChanged();
}

// Focus

void PostProcessModularCameraController::OnCreate()
{
    BaseModularCameraController::OnCreate();
    if (!m_CameraEffectsController)
        m_CameraEffectsController = object->InChildren<CameraEffectsController>();
}

void PostProcessModularCameraController::OnModuleStartedLoading(float interpolationDuration)
{
    if (m_CameraEffectsController)
        m_CameraEffectsController->SmoothChangeDepthOfFieldSettings(m_CameraEffectsController->OriginalDOFSettings(),
                                                                    interpolationDuration);
}

void PostProcessModularCameraController::AddPointOfInterest(Ref<Transform> point)
{
    if (Contains(m_PointsOfInterest, point))
        return;
    D::GameLog("Adding POI " + point->object->name);
    m_PointsOfInterest.push_back(point);
}

void PostProcessModularCameraController::RemovePointOfInterest(Ref<Transform> point)
{
    if (std::erase(m_PointsOfInterest, point))
        D::GameLog("Removing POI " + (point ? point->object->name : ""));
}

void PostProcessModularCameraController::OnFrame()
{
    if (!m_CameraEffectsController)
        return;
    const int frame = m_CurrentFrame++;
    if (m_FrameSkip == 0 ? frame == 0 : frame % m_FrameSkip == 0)
        FocusOnPointsOfInterest();
}

void PostProcessModularCameraController::FocusOnPointsOfInterest()
{
    float nearest = Infinity, farthest = 0;
    for (const Ref<Transform>& point : m_PointsOfInterest) {
        if (!point)
            continue;
        const Vector3 seen = Camera()->WorldToViewport(point->Position());
        if (seen.x <= 0 || seen.x >= 1 || seen.y <= 0 || seen.y >= 1 || seen.z <= 0)
            continue;
        nearest = std::min(nearest, seen.z);
        farthest = std::max(farthest, seen.z);
    }
    if (farthest == 0)
        return;
    constexpr float margin = .5f; // metres around a point
    const float from = std::max(nearest - margin, Camera()->nearClip), to = farthest + margin;
    DepthOfField settings = m_CameraEffectsController->DepthOfFieldSettings();
    settings.focusDistance = 2 * from * to / (from + to);
    settings.aperture = (to - from) / (2 * to * from) * settings.focalLength * settings.focalLength / m_Coc;
    m_CameraEffectsController->SmoothChangeDepthOfFieldSettings(settings, Time::realDelta * static_cast<float>(std::abs(m_FrameSkip)));
}

// A level's camera

void MinigameCameraBase::OnCreate()
{
    PostProcessModularCameraController::OnCreate();
    Inject(sceneContext, *object);
    if (m_StartModule)
        m_StartCameraAnimator = m_StartModule->object->Get<Animator>();
}

void MinigameCameraBase::StartIntroCamera()
{
    if (m_StartCameraAnimator)
        m_StartCameraAnimator->SetTrigger("StartIntro");
    else if (sceneContext->GameRules()->GameIntroType == EIntroType::CameraPan) // other intros need no animation
        Log::Write(LogKind::Warning, "Start camera has no animation!", this);
}

namespace {
// Bounds of an ape in a view: metres to the right of and above the view's position, and the distance from it.
struct ApeBounds {
    Vector2 least, most;
    float away;
};
// A close-up of some of the apes.
struct CloseShot {
    float height;   // height of the visible area at a distance of one metre, in metres
    Vector2 middle; // metres to the right of and above the view's position
    bool CutsOff(const ApeBounds& one, float aspect) const;
};
}

static ApeBounds BoundsOf(const ServerPlayer& ape, bool cheers, const BaseCameraModule& view)
{
    // Metres from its middle at natural size, with raised hands or only up to its head.
    const float aside = cheers ? .75f : .45f, top = cheers ? 1 : .7f;
    constexpr float feet = .55f, back = .3f;
    constexpr float nearest = 1; // metres from the view: at a smaller distance no ape is completely visible
    const Quaternion toView = glm::inverse(view.GetRotation());
    const Vector3 up = toView * Up;
    const float scale = ape.Puppet->Root()->WorldScale().y, depth = back * std::abs(up.z);
    Vector3 belly = ape.VisualsCenter->Position();
    belly.y = ape.transform().Position().y + scale * .5f; // ignore jumps for joy
    const Vector3 place = toView * (belly - view.GetPosition());
    return {Vector2(place) - Vector2(aside, feet * up.y + depth) * scale, Vector2(place) + Vector2(aside, top * up.y + depth) * scale,
            std::max(place.z, nearest)};
}

// The closest view that shows all. `top`: upper limit for the apes, in image heights from the middle.
static CloseShot FitAll(const std::vector<ApeBounds>& all, float top)
{
    // Limits for apes, in image heights from the middle: to the right and upwards, to the left and downwards. They are multiplied by an
    // ape's distance, because nearer apes take up more of the image.
    const Vector2 above{.75f, top}, below{.75f, .495f};
    float height = 0;
    for (const ApeBounds& one : all)
        for (const ApeBounds& other : all) {
            const Vector2 needed = (one.most - other.least) / (above * one.away + below * other.away);
            height = std::max({height, needed.x, needed.y});
        }
    Vector2 from(-Infinity), to(Infinity); // range of camera positions that show all apes
    for (const ApeBounds& one : all) {
        from = glm::max(from, one.most - above * height * one.away);
        to = glm::min(to, one.least + below * height * one.away);
    }
    return {height, (from + to) * .5f};
}

bool CloseShot::CutsOff(const ApeBounds& one, float aspect) const
{
    const Vector2 edge = Vector2(aspect, 1) * (height * one.away / 2), least = one.least - middle, most = one.most - middle;
    const bool isBeside = most.x < -edge.x || most.y < -edge.y || least.x > edge.x || least.y > edge.y;
    return !isBeside && (least.x < -edge.x || least.y < -edge.y || most.x > edge.x || most.y > edge.y);
}

// Keeps the apes in `shown` below an announcement under the clock. If some of the `others` would be cut off at the edge, the view shows
// them completely, too, and only keeps all apes below the scores.
static CloseShot FitWithoutCuts(std::vector<ApeBounds> shown, std::vector<ApeBounds> others, float aspect)
{
    constexpr float belowWord = .165f, belowScores = .27f;
    CloseShot shot = FitAll(shown, belowWord);
    const auto isCut = [&](const ApeBounds& one) { return shot.CutsOff(one, aspect); };
    for (auto cut = std::ranges::find_if(others, isCut); cut != others.end(); cut = std::ranges::find_if(others, isCut)) {
        shown.push_back(*cut);
        others.erase(cut);
        shot = FitAll(shown, belowScores);
    }
    return shot;
}

// The close-up looks in the same direction as the previous view and only moves sideways, so players keep their bearings and nothing tilts.
void MinigameCameraBase::ShowClosely(const std::vector<Ref<ServerPlayer>>& apes, float interpolationDuration)
{
    if (!m_CloseUp)
        m_CloseUp = CreateModule<FixedCameraModule>();
    const Ref<BaseCameraModule> view = NextOrCurrentModule(); // may be the previous close-up, which looks in the same direction
    if (view != m_CloseUp)
        m_BeforeCloseUp = view;
    if (!view || apes.empty()) // no view to start from, or no ape to show
        return;
    std::vector<ApeBounds> shown, others;
    for (const Ref<ServerPlayer>& ape : sceneContext->PlayerManager()->Players()) {
        const bool isShown = Contains(apes, ape);
        (isShown ? shown : others).push_back(BoundsOf(*ape, isShown, *view));
    }
    const CloseShot shot = FitWithoutCuts(shown, others, Camera()->Aspect());
    const float fov = glm::degrees(2 * std::atan(shot.height / 2));
    // Share of the previous field of view: a smaller change would move the camera for nothing.
    const float closer = view == m_CloseUp ? .95f : .85f;
    if (m_BeforeCloseUp && fov > closer * m_BeforeCloseUp->GetFOV())
        return ShowAllAgain(interpolationDuration); // the apes are too far apart
    const Quaternion turn = view->GetRotation();
    m_CloseUp->SetPosAndRot(view->GetPosition() + turn * Vector3(shot.middle, 0), turn);
    m_CloseUp->SetFOV(fov);
    LoadModule(m_CloseUp, interpolationDuration);
}

void MinigameCameraBase::ShowAllAgain(float interpolationDuration)
{
    if (m_BeforeCloseUp)
        LoadModule(m_BeforeCloseUp, interpolationDuration);
    else // the level has destroyed it meanwhile
        LoadStartModules(interpolationDuration);
}

// Objects to keep in view and in focus

void CameraTrackedObject::OnFirstFrame()
{
    if (b_TrackOnStart)
        TrackMe();
}

void CameraTrackedObject::OnDestroy()
{
    if (b_ShouldBeTracked)
        UntrackMe();
}

void CameraTrackedObject::TrackMe()
{
    b_ShouldBeTracked = true;
    BREvents::Raise(BaseModularCameraController::TrackObjectEvent{.obj = object});
}

void CameraTrackedObject::UntrackMe()
{
    b_ShouldBeTracked = false;
    BREvents::Raise(BaseModularCameraController::UntrackObjectEvent{.obj = object});
}

void DOFPOI::OnCreate() { Inject(sceneContext, *object); }

void DOFPOI::OnEnable()
{
    if (sceneContext && sceneContext->CameraController())
        sceneContext->CameraController()->AddPointOfInterest(&transform());
}

void DOFPOI::OnDisable()
{
    if (sceneContext && sceneContext->CameraController())
        sceneContext->CameraController()->RemovePointOfInterest(&transform());
}
