#pragma once
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/level/SceneContext.h"

class WobbleJumpRules;

// Lets listeners have their say before something happens by itself.
struct EventInformation {
    bool CancelProcessing = false;
};

// Holds an ape by its feet or its head to whatever it has landed on, lets it sway there on a spring, and shoots it off the way it leans.
// Games are played in the plane that the camera sees; angles are in degrees, and positive ones lean to the right of the surface's normal.
class WobblePuppetBehaviour : public BasePuppetBehaviour, public ISceneContextInjector {
public:
    enum class EWobblePuppetState { InTheAir = static_cast<int>(EBasePuppetState::HIGHEST) + 1, OnTheGround };
    enum class EPinnedType { Head, Feet };

    // Before it sticks: its speed, the place and what it has hit. Who cancels lets it fly on.
    Delegate<Vector3, Vector3, Ref<SceneObject>, EventInformation&> GroundHitEvent;
    Delegate<Vector3> HingeAttachingStartedEvent, HingeAttachedCompleteEvent; // with the place where it sticks
    std::vector<std::string> UnattachableTagsList;                            // it never sticks to things with these tags

    // Where it sticks
    bool IsOnTheGround() const { return IsInState(EWobblePuppetState::OnTheGround); }
    EPinnedType PinnedType() const { return m_pinnedType; }
    bool IsOnHead() const { return m_pinnedType == EPinnedType::Head; }
    Ref<SceneObject> Surface() const; // none in the air
    Vector3 SurfaceNormal() const;
    Vector3 PinPoint() const;                                        // its soles, or its crown
    void Glide(Vector3 to, float seconds, Callback<void()> arrived); // along the surface, in place of an older glide

    // How it sways
    Vector3 LaunchAxis(float later = 0) const; // from there to its other end: a leap goes this way, now or in so many seconds
    Vector3 RestAxis() const;                  // where that points when it does not lean
    float Lean(float later = 0) const;
    void ToggleWobbling(bool on); // off: it stands stiff
    void SetFrozen(bool frozen);  // stiff, and in the air it does not stick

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
    void Tumble();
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
    bool m_CanPinToHead = false; // since its first leap
    bool m_Frozen = false;
    double m_SticksFrom = 0; // game time

    Ref<Collider> m_Surface;
    Vector3 m_GlideFrom, m_GlideTo; // in the surface's own frame
    Quaternion m_PinTurn{1, 0, 0, 0};
    float m_GlideTime = 0, m_GlideDuration = 0; // seconds
    Callback<void()> m_Arrived;

    bool m_Wobbles = false;
    double m_SwaysFrom = 0; // game time
    float m_LastLean = 0;
    float m_StandsFor = 0; // seconds
    float m_LastStart = 0; // newton seconds: the push that last made it sway

    CLASS(WobblePuppetBehaviour, BasePuppetBehaviour)
};
