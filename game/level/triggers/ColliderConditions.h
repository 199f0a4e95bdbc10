#pragma once
#include "BaseCondition.h"
#include "engine/physics/Physics.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/contacts/Occupants.h"

// Who counts: by tag, by layer, or one collider only.
class FilteredCondition : public BaseCondition {
public:
    enum class ColliderFilter { TAG, LAYER, SPECIFIC };

protected:
    bool Accepts(const Collider& other, const SceneObject& whose) const; // by the tag or layer of that object

private:
    ColliderFilter m_ColliderFilter = ColliderFilter::TAG;
    std::string m_ColliderTag;
    LayerMask m_ColliderLayer;
    Ref<Collider> m_ColliderSpecific;

    CLASS(FilteredCondition, BaseCondition, m_ColliderFilter, m_ColliderTag, m_ColliderLayer, m_ColliderSpecific)
};

// Something comes, is there, goes, or is away. Its own object has the zone, or the body that is touched.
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
    virtual void HandleCorrectEnterCollision(Ref<SceneObject> who); // only of those who count
    virtual void HandleCorrectExitCollision(Ref<SceneObject> who);
    virtual std::vector<Ref<Collider>> Zone() const { return ZoneOf(*object); } // what tells of them

private:
    bool HasRightSpeed(const Collider& other) const;
    void ForgetMissing();
    void HandOver(Ref<SceneObject> from);
    void Withdraw(Ref<SceneObject> because);

    ConditionType m_ConditionType = ConditionType::ENTER;
    bool m_CheckSpeed = false; // of bodies that come
    bool m_ShouldBeAboveThreshold = false;
    float m_SpeedThreshold = 0;      // metres a second
    bool m_CompoundCollider = false; // ENTER and EXIT take an object's colliders for one

    Occupants m_Inside;

    CLASS(ColliderCondition, FilteredCondition, m_ConditionType, m_CheckSpeed, m_ShouldBeAboveThreshold, m_SpeedThreshold,
          m_CompoundCollider)
};

// The same, also in a zone on another object.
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

// Something touches it. Actions get an object that stands where it did.
class ColliderContactCondition : public FilteredCondition {
public:
    void OnContactStart(const Contact& contact) override;
    void OnPhysicsStep() override { m_Used = 0; }

private:
    void SendPoint(const ContactPoint& point);

    bool m_SendAllContacts = false; // one for each point; else only the first

    std::vector<Ref<SceneObject>> m_ContactGos; // used again in each step
    size_t m_Used = 0;

    CLASS(ColliderContactCondition, FilteredCondition, m_SendAllContacts)
};
