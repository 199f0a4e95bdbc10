#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/SceneContext.h"

class WobbleJumpRules;

// Lets event listeners cancel the default behaviour.
struct EventInformation {
    bool CancelProcessing = false;
};

// Attaches an ape by its feet or head to the surface on which it has landed, lets it sway there on a spring, and launches it in the
// direction in which it leans. Apes move only in the XY plane, which faces the camera. Angles are in degrees; positive ones lean to the
// right of the surface normal.
class WobblePuppetBehaviour : public BasePuppetBehaviour, public ISceneContextInjector {
public:
    enum class EWobblePuppetState { InTheAir = static_cast<int>(EBasePuppetState::HIGHEST) + 1, OnTheGround };
    enum class EPinnedType { Head, Feet };

    // Raised before the ape sticks, with its velocity, the contact point and the object hit. If a listener cancels, the ape flies on.
    Delegate<Vector3, Vector3, Ref<SceneObject>, EventInformation&> GroundHitEvent;
    Delegate<Vector3> HingeAttachingStartedEvent, HingeAttachedCompleteEvent; // with the position where it sticks
    std::vector<std::string> UnattachableTagsList;                            // the ape never sticks to objects with these tags

    // Where it sticks
    bool IsOnTheGround() const { return IsInState(EWobblePuppetState::OnTheGround); }
    EPinnedType PinnedType() const { return m_pinnedType; }
    bool IsOnHead() const { return m_pinnedType == EPinnedType::Head; }
    Ref<SceneObject> Surface() const; // null in the air
    Vector3 SurfaceNormal() const;
    Vector3 PinPoint() const;                                        // position of its feet, or of its head while it stands on that
    void Glide(Vector3 to, float seconds, Callback<void()> arrived); // slides along the surface; replaces an earlier Glide()

    // How it sways
    Vector3 LaunchAxis(float later = 0) const; // leap direction, from PinPoint() along the body, now or in `later` seconds
    Vector3 RestAxis() const;                  // LaunchAxis() of an ape that does not lean
    float Lean(float later = 0) const;
    void ToggleWobbling(bool on); // off: it stands stiff
    void SetFrozen(bool frozen);  // frozen apes stand stiffly, and those in the air do not stick

    void ShootCharacter(Vector3 force); // newton seconds

    void OnCreate() override;
    void OnFirstFrame() override;

protected:
    Routine RespawnOnEnterCR(FSMState* from) override;

private:
    Ref<WobbleJumpRules> Rules() const;
    HingeJoint& Hinge() const { return *PuppetSetup()->HingeJoint; }
    RigidBody& Capsule() const { return *PuppetSetup()->PlayerCapsule; }

    // In the air
    Routine InTheAirEnterCR(FSMState* from);
    void LimitRotation();
    void LookForSurface();
    bool Probe(Vector3 at, Vector3 along, RayHit& found) const;
    void Pin(Vector3 at, const RayHit& hit, EPinnedType side);
    Vector3 BesideOthers(Vector3 pin) const;
    Vector3 ClearOfWalls(Vector3 pin) const;

    // On the ground
    Routine OnTheGroundEnterCR(FSMState* from);
    void Sway();
    void KeepSwaying(float lean);
    void PushSideways(float force);
    void FollowSurface();
    bool CanSway() const;
    void SetStiffness();

    EPinnedType m_pinnedType = EPinnedType::Feet;
    bool m_CanPinToHead = false; // true after the first leap since the last respawn
    bool m_Frozen = false;
    double m_SticksFrom = 0; // game time

    Ref<Collider> m_Surface;
    Vector3 m_GlideFrom, m_GlideTo; // in the surface's local space
    Quaternion m_PinRotation{1, 0, 0, 0};
    float m_GlideTime = 0, m_GlideDuration = 0; // seconds
    Callback<void()> m_Arrived;

    bool m_Wobbles = false;
    double m_SwaysFrom = 0; // game time
    float m_LastLean = 0;
    float m_StandsFor = 0; // seconds
    float m_LastStart = 0; // newton seconds: the push that last made it sway

    CLASS(WobblePuppetBehaviour, BasePuppetBehaviour)
};
