#pragma once
#include "game/characters/AvatarCustomizeProps.h"
#include "game/foundation/BRMonoBehaviour.h"

// On a character: picks up a ball or a bucket by touching it, loses it to whoever bumps into it, or throws it away when it hits something.
// Each minigame says where it is held.
class PickupHoldCollide : public BRGameObject {
public:
    enum class eCollisionBehaviour { Steal, ThrowAway };
    enum class eCollisionType { Collision, Trigger };
    enum class eThrowAwayDirection {
        InDirectionOfMovementOfThis,
        InOppositeDirectionOfMovementOfThis,
        InDirectionOfMovementOfOtherObject,
        InOppositeDirectionOfMovementOfOtherObject
    };

    Delegate<Ref<SceneObject>> ObjectPickedUpEvent, ObjectStolenEvent, ObjectThrownEvent; // taken by this one; by another; lost
    Delegate<Ref<SceneObject>, float> ObjectGettingProgress;                              // on its way into the hands, from 0 to 1

    bool HasObject() const { return m_Object != nullptr; }
    eCollisionBehaviour CollisionBehaviour() const { return m_CollisionBehaviour; }
    virtual Ref<SceneObject> StealObject(PickupHoldCollide& thief); // gives it away; none: there is nothing, or it is still protected
    virtual Ref<SceneObject> DropObject(bool triggerHandsOff);
    virtual void GetTheObject(Ref<SceneObject> taken);
    void FinishGettingObject(); // at once
    bool IsThrowAway(const SceneObject& touched) const;

    void OnContactStart(const Contact& contact) override;
    void OnTriggerEnter(Collider& other) override;

protected:
    using Bone = AvatarSkeletonInfo::SkeletonBones;
    Ref<Transform> PlaceOf(Bone bone) const; // on its ape; of the root: the character's own

    virtual Ref<Transform> GetObjectParent() const = 0;
    virtual Vector3 GetObjectPos() const = 0; // in the world
    virtual Quaternion GetObjectRot() const = 0;
    virtual void ProcessCollision(SceneObject& touched);
    virtual Routine JumpIntoHandsCR();
    void PutIntoHands();
    void KeepHandsOff(float seconds);
    Ref<SceneObject> LetGo(); // still held by nobody's physics: its collider is off

    std::string m_PickupObjectTag;
    float m_ObjectStealProtectionTime = .5f, m_ObjectJumpAnimDuration = .5f; // seconds

    Ref<SceneObject> m_Object;
    double m_ProtectedUntil = 0, m_HandsOffUntil = 0; // game time
    RoutineHandle m_ObjectJumpCoroutine;

private:
    bool IsForPickup(const SceneObject& touched) const;
    void ThrowAway(const SceneObject& touched);
    Vector3 ThrowDirection(const SceneObject& touched) const;

    eCollisionBehaviour m_CollisionBehaviour = eCollisionBehaviour::Steal;
    eCollisionType m_PickupCollisionType = eCollisionType::Collision;
    std::vector<std::string> m_ThrowAwayTags;
    LayerMask m_ThrowAwayLayers;
    eThrowAwayDirection m_ThrowAwayDirection = eThrowAwayDirection::InDirectionOfMovementOfThis;
    float m_DirectionAngleDeviation = 0; // degrees to either side
    float m_ThrowAwayForceMagnitude = 0; // newton seconds
    bool m_ScaleThrowAwayForceWithSpeed = false;
    bool m_GiveaBallImpulseUp = false;
    float m_UpImpulseMagnitute = 1.6f;
    float m_HandsOffTimeIfBumped = .5f, m_HandsOffTimeIfBumping = .5f; // seconds

    CLASS(PickupHoldCollide, BRGameObject, m_PickupObjectTag, m_ObjectStealProtectionTime, m_ObjectJumpAnimDuration, m_CollisionBehaviour,
          m_PickupCollisionType, m_ThrowAwayTags, m_ThrowAwayLayers, m_ThrowAwayDirection, m_DirectionAngleDeviation,
          m_ThrowAwayForceMagnitude, m_ScaleThrowAwayForceWithSpeed, m_GiveaBallImpulseUp, m_UpImpulseMagnitute, m_HandsOffTimeIfBumped,
          m_HandsOffTimeIfBumping)
};
