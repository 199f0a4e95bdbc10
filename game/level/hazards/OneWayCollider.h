#pragma once
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// A platform that players can jump through from below and land on: limbs inside its trigger pass through its colliders.
class OneWayCollider : public BRGameObject {
public:
    // Minigames can override these with their own rule for who may pass.
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override; // makes the platform solid again, because exits are no longer reported

protected:
    bool LetsPass(const Ref<Collider>& collider) const { return m_Passing.contains(collider); }
    void IgnoreCollision(Ref<Collider> collider, bool ignore);
    void RemoveIgnoredCOllider(Ref<Collider> collider); // the limb collides with the platform again after a moment

    std::string m_TagName; // tag of limbs that can pass; empty: all
    std::vector<Ref<Collider>> m_Colliders;

private:
    Ref<ServerPlayer> PlayerOf(const Collider& limb) const; // null: this limb cannot pass
    Routine RemoveIgnoredCR(Ref<Collider> collider);

    std::set<Ref<Collider>> m_Passing;
    std::map<Ref<ServerPlayer>, bool> m_PelvisExited; // whether the pelvis has left, for every player who has been in the trigger

    CLASS(OneWayCollider, BRGameObject, m_TagName, m_Colliders)
};
