#pragma once
#include "game/characters/AvatarCustomizeProps.h"
#include "game/foundation/BRMonoBehaviour.h"

// Lets a character pick up a ball or a bucket by touching it. Depending on the collision behaviour, other players steal the object by
// bumping into its carrier, or the carrier throws it away on hitting something. Each minigame defines where the object is held.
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

    // Raised when this character has taken an object, lost it to another character, or thrown or dropped it.
    Delegate<Ref<SceneObject>> ObjectPickedUpEvent, ObjectStolenEvent, ObjectThrownEvent;
    Delegate<Ref<SceneObject>, float> ObjectGettingProgress; // progress of the object's jump into the hands, 0 … 1

    bool HasObject() const { return m_Object != nullptr; }
    eCollisionBehaviour CollisionBehaviour() const { return m_CollisionBehaviour; }
    virtual Ref<SceneObject> StealObject(PickupHoldCollide& thief); // gives up the object; null: has none, or it is still protected
    virtual Ref<SceneObject> DropObject(bool triggerHandsOff);
    virtual void GetTheObject(Ref<SceneObject> taken);
    void FinishGettingObject(); // ends the jump into the hands immediately
    bool IsThrowAway(const SceneObject& touched) const;

    void OnContactStart(const Contact& contact) override;
    void OnTriggerEnter(Collider& other) override;

protected:
    using Bone = AvatarSkeletonInfo::SkeletonBones;
    Ref<Transform> BoneTransform(Bone bone) const; // the ape's bone; for ROOT, the character's own transform

    virtual Ref<Transform> GetObjectParent() const = 0;
    virtual Vector3 GetObjectPos() const = 0; // world space
    virtual Quaternion GetObjectRot() const = 0;
    virtual void ProcessCollision(SceneObject& touched);
    virtual Routine JumpIntoHandsCR();
    void PutIntoHands();
    void KeepHandsOff(float seconds);
    Ref<SceneObject> LetGo(); // detaches the object; its collider stays off and its body kinematic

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
