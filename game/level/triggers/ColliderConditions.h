#pragma once
#include "BaseCondition.h"
#include "engine/physics/Physics.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/contacts/Occupants.h"

// Accepts colliders by tag or by layer, or only one specific collider.
class FilteredCondition : public BaseCondition {
public:
    enum class ColliderFilter { TAG, LAYER, SPECIFIC };

protected:
    bool Accepts(const Collider& other, const SceneObject& whose) const; // checks the tag or layer of `whose`

private:
    ColliderFilter m_ColliderFilter = ColliderFilter::TAG;
    std::string m_ColliderTag;
    LayerMask m_ColliderLayer;
    Ref<Collider> m_ColliderSpecific;

    CLASS(FilteredCondition, BaseCondition, m_ColliderFilter, m_ColliderTag, m_ColliderLayer, m_ColliderSpecific)
};

// Detects that an object enters, is inside or leaves a zone, or that the zone is empty. The zone consists of the colliders of the
// condition's own object and of its rigid body: triggers, or solid colliders that others touch.
class ColliderCondition : public FilteredCondition {
public:
    enum class ConditionType { ENTER, INSIDE, EXIT, OUTSIDE };

    void OnCreate() override;
    void OnFrame() override { ForgetMissing(); }
    void OnDisable() override { ForgetMissing(); }
    void OnTriggerEnter(Collider& other) override { Enter(other); }
    void OnTriggerExit(Collider& other) override { Leave(other); }
    void OnContactStart(const Contact& contact) override { Enter(*contact.collider); }
    void OnContactEnd(const Contact& contact) override { Leave(*contact.collider); }

protected:
    void Enter(Collider& other);
    void Leave(Collider& other);
    virtual void HandleCorrectEnterCollision(Ref<SceneObject> who); // called only for accepted colliders
    virtual void HandleCorrectExitCollision(Ref<SceneObject> who);
    virtual std::vector<Ref<Collider>> Zone() const { return ZoneOf(*object); } // the colliders that detect the objects

private:
    bool HasRightSpeed(const Collider& other) const;
    void ForgetMissing();
    void HandOver(Ref<SceneObject> from);
    void Withdraw(Ref<SceneObject> because);

    ConditionType m_ConditionType = ConditionType::ENTER;
    bool m_CheckSpeed = false; // of entering bodies
    bool m_ShouldBeAboveThreshold = false;
    float m_SpeedThreshold = 0;      // metres per second
    bool m_CompoundCollider = false; // ENTER and EXIT treat all colliders of an object as one

    Occupants m_Inside;

    CLASS(ColliderCondition, FilteredCondition, m_ConditionType, m_CheckSpeed, m_ShouldBeAboveThreshold, m_SpeedThreshold,
          m_CompoundCollider)
};

// A `ColliderCondition` that can also detect objects in a zone on another object.
class VorkaleeColliderCondition : public ColliderCondition {
public:
    void OnCreate() override;

protected:
    std::vector<Ref<Collider>> Zone() const override;

private:
    void OnSensorTriggerEnter(Collider& other, Ref<SceneObject>) { Enter(other); }
    void OnSensorTriggerExit(Collider& other, Ref<SceneObject>) { Leave(other); }
    void OnSensorCollisionEnter(const Contact& contact, Ref<SceneObject>) { Enter(*contact.collider); }
    void OnSensorCollisionExit(const Contact& contact, Ref<SceneObject>) { Leave(*contact.collider); }

    Ref<CollisionEventSender> TriggerSender;

    CLASS(VorkaleeColliderCondition, ColliderCondition, TriggerSender)
};

// Detects contacts. Actions receive an object that is placed at the contact point.
class ColliderContactCondition : public FilteredCondition {
public:
    void OnContactStart(const Contact& contact) override;
    void OnPhysicsStep() override { m_Used = 0; }

private:
    void SendPoint(const ContactPoint& point);

    bool m_SendAllContacts = false; // notify for each contact point; false: only for the first

    std::vector<Ref<SceneObject>> m_ContactGos; // placed at contact points; reused in every physics step
    size_t m_Used = 0;

    CLASS(ColliderContactCondition, FilteredCondition, m_SendAllContacts)
};
