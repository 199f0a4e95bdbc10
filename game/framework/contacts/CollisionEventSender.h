#pragma once
#include "engine/physics/Physics.h"
#include "game/foundation/BRMonoBehaviour.h"

// Forwards the collision and trigger events of its object (a goal, a player's capsule, a flag) to other components. Handlers also receive
// the sender's object, so one handler can serve several senders.
class CollisionEventSender : public Component {
public:
    Delegate<const Contact&, Ref<SceneObject>> CollisionEnterEvent, CollisionStayEvent, CollisionExitEvent;
    Delegate<Collider&, Ref<SceneObject>> TriggerEnterEvent, TriggerStayEvent, TriggerExitEvent;

    void OnContactStart(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    virtual bool FilterObject(const SceneObject&) const { return true; } // true: report contacts with this other object

private:
    CLASS(CollisionEventSender, Component)
};

// Reports only objects on one of these layers or with one of these tags. If both are empty, it reports nothing.
class FilteredCollisionEventSender : public CollisionEventSender {
public:
    LayerMask FilterLayers;
    std::vector<std::string> filterTags;

    bool FilterObject(const SceneObject& other) const override;

private:
    CLASS(FilteredCollisionEventSender, CollisionEventSender, FilterLayers, filterTags)
};
