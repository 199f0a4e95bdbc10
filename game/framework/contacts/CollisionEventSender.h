#pragma once
#include "engine/physics/Physics.h"
#include "game/foundation/BRMonoBehaviour.h"

// Tells others what touches its object: goals, a player's capsule, flags. Handlers get the sender's object too, so one can serve several.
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
    virtual bool FilterObject(const SceneObject&) const { return true; } // of the other side: it is told of

private:
    CLASS(CollisionEventSender, Component)
};

// Only of objects on one of these layers or with one of these tags. With neither, of nothing.
class FilteredCollisionEventSender : public CollisionEventSender {
public:
    LayerMask FilterLayers;
    std::vector<std::string> filterTags;

    bool FilterObject(const SceneObject& other) const override;

private:
    CLASS(FilteredCollisionEventSender, CollisionEventSender, FilterLayers, filterTags)
};
