#include "LongCameraController.h"
#include "game/foundation/Extensions.h"
#include "LongPlayer.h"
#include "LongPlayerManager.h"

REGISTER(LongCameraController)

void LongCameraController::OnCreate()
{
    InLevel::OnCreate();
    m_Ahead = m_GameplayCamera->TargetLookAtOffset();
    if (!m_CameraPath)
        return;
    m_GroundFollower = New<SceneObject>("Ground");
    m_GroundFollower2 = New<SceneObject>("Above ground");
}

Routine LongCameraController::StartCamera()
{
    co_await Seconds(.8f);
    SwitchToStartCamera();
    co_await Seconds(2.5f);
    if (!m_HasSpecialIntroAnimation)
        BREvents::Raise(StartCameraAnimFinished());
}

void LongCameraController::SwitchToStartCamera()
{
    m_Row.reset();
    LoadModule(m_PreShootCamera, .4f);
}

// Starts at the cannons, not where the last flight ended. The view widens as soon as an ape is shot.
void LongCameraController::SwitchToGameplayCamera()
{
    constexpr float allCannons = 15; // metres
    m_Height = allCannons;
    Vector3 place = m_GameplayCamera->transform().Position();
    place.x = m_PreShootCamera->transform().Position().x;
    m_GameplayCamera->transform().SetPosition(place);
    m_GameplayCamera->SetTargetLookAtOffset(m_Ahead);
    LoadModule(m_GameplayCamera, 1);
}

// Tracked objects

void LongCameraController::TrackObject(Ref<SceneObject> target, float weight)
{
    m_CurrentTractingObject = target;
    for (const Ref<SceneObject>& one : {m_GroundFollower, m_GroundFollower2, target})
        if (one)
            m_GameplayCamera->AddTrackedObject(one, weight);
}

void LongCameraController::UntrackAllObjects()
{
    m_CurrentTractingObject = nullptr;
    m_GameplayCamera->RemoveAllTrackedObjects();
}

void LongCameraController::ShowRow(const std::vector<Ref<LongPlayer>>& players, float middle)
{
    UntrackAllObjects();
    for (const Ref<LongPlayer>& player : players)
        TrackObject(player->Puppet->Root()->object, 1);
    m_GameplayCamera->SetTargetLookAtOffset({0, m_Ahead.y, m_Ahead.z});
    m_Row = middle;
}

void LongCameraController::OnFrame()
{
    MinigameCameraBase::OnFrame();
    if (CanTrackingPlayersDynamic)
        TrackPlayers();
    else
        FollowGround();
    KeepInView(HighestPoint());
}

void LongCameraController::TrackPlayers()
{
    constexpr float givenUp = 20; // metres behind the leader from which on the camera ignores a player
    const std::vector<Ref<LongPlayer>> players = longSceneContext->SpecificPlayerManager()->GetPlayerByDistanceStaticLast();
    for (const Ref<LongPlayer>& player : players) {
        const float behind = std::abs(players.front()->GetDistanceInLevel() - player->GetDistanceInLevel());
        const float weight = Clamp01(1 - behind / givenUp);
        const Ref<SceneObject> body = player->Puppet->Root()->object;
        m_GameplayCamera->AddTrackedObject(body, weight);
        m_GameplayCamera->UpdateTrackedObjectWeight(body, weight);
    }
}

void LongCameraController::FollowGround()
{
    if (!m_GroundFollower || !m_CurrentTractingObject)
        return;
    const Vector3 ground = GetPositionInPath();
    m_GroundFollower->transform().SetPosition(ground);
    m_GroundFollower2->transform().SetPosition(ground + Up * 10);
}

// The point of the path that is nearest to the tracked object, or the end of the path if the object has flown beyond it.
Vector3 LongCameraController::GetPositionInPath() const
{
    const Vector3 place = m_CurrentTractingObject->transform().Position();
    Vector3 from(0);
    for (const Ref<Transform>& point : GetChildren(*m_CameraPath)) {
        const Vector3 to = point->Position();
        if (to.x > place.x) {
            const Vector3 along = Normalize(to - from);
            return from + along * glm::dot(place - from, along);
        }
        from = to;
    }
    return from;
}

// Size of the view

// Height that the leading players will reach at the top of their flight, in metres. Known in advance, so the view is wide enough before
// they are there.
float LongCameraController::HighestPoint() const
{
    constexpr float farBehind = 21; // metres behind the leader at which a player no longer counts
    const std::vector<Ref<LongPlayer>> players = longSceneContext->SpecificPlayerManager()->GetPlayerByDistanceStaticLast();
    float highest = 0;
    for (const Ref<LongPlayer>& player : players) {
        const RigidBody& body = *player->Puppet->Pelvis();
        const float rises = std::max(body.Velocity().y, 0.f);
        if (players.front()->GetDistanceInLevel() - player->GetDistanceInLevel() < farBehind)
            highest = std::max(highest, body.Position().y + rises * rises / 2 / glm::length(Physics::gravity));
    }
    return highest;
}

// Height of the view that keeps all players between its left and right edges, in metres.
float LongCameraController::HeightForAll() const
{
    constexpr float beside = 1.5f; // metres from an ape's belly to the edge
    const float middle = m_GameplayCamera->transform().Position().x;
    float half = 0;
    for (const Ref<LongPlayer>& player : longSceneContext->SpecificPlayerManager()->GetPlayersByDistance())
        half = std::max(half, std::abs(player->Puppet->Root()->Position().x - middle) + beside);
    return std::min(2 * half / Camera()->Aspect(), m_HeightInView.y);
}

float LongCameraController::VisibleHeight() const
{
    return 2 * std::abs(Camera()->transform().Position().z) * std::tan(glm::radians(Camera()->fieldOfView / 2));
}

void LongCameraController::KeepInView(float highest)
{
    constexpr float head = 1.4f, scores = .19f; // metres above an ape's belly; share of the image that the scores take
    // Share of the remaining change per second; narrows faster for the medals, which are shown close up.
    const float widens = 9, narrows = CanTrackingPlayersDynamic ? 2.5f : 6;
    const float least = CanTrackingPlayersDynamic ? std::max(m_HeightInPlay, HeightForAll()) : m_HeightInView.x;
    m_Below = Lerp(m_Below, m_Row ? m_GroundInView.x : m_GroundInView.y, narrows * Time::delta);
    const float wanted = std::clamp((highest + head + m_Below) / (1 - scores), least, m_HeightInView.y);
    m_Height = Lerp(m_Height, wanted, (wanted > m_Height ? widens : narrows) * Time::delta);
    const float away = -m_GameplayCamera->transform().Position().z, middle = m_Height / 2 - m_Below;
    m_GameplayCamera->SetFOV(2 * glm::degrees(std::atan(m_Height / 2 / away)));
    m_GameplayCamera->UpdateClampValues({middle, middle});
}
