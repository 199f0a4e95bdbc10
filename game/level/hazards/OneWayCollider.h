#pragma once
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// A platform that players jump up through and land on: what of them is in its trigger passes through its colliders.
class OneWayCollider : public BRGameObject {
public:
    // Jumping games only call these while a player may pass.
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override; // it hears nobody leave any more

protected:
    bool LetsPass(const Ref<Collider>& collider) const { return m_Passing.contains(collider); }
    void IgnoreCollision(Ref<Collider> collider, bool ignore);
    void RemoveIgnoredCOllider(Ref<Collider> collider); // it is solid again after a moment

    std::string m_TagName; // of limbs that pass; empty: all
    std::vector<Ref<Collider>> m_Colliders;

private:
    Ref<ServerPlayer> PlayerOf(const Collider& limb) const; // none: it does not pass
    Routine RemoveIgnoredCR(Ref<Collider> collider);

    std::set<Ref<Collider>> m_Passing;
    std::map<Ref<ServerPlayer>, bool> m_PelvisExited; // of all who have been in it

    CLASS(OneWayCollider, BRGameObject, m_TagName, m_Colliders)
};
