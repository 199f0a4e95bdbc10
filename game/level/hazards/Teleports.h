#pragma once
#include "game/foundation/BRMonoBehaviour.h"
#include "game/foundation/D.h"
#include "game/foundation/RandomSpan.h"
#include "TeleportParams.h"

class ServerPlayer;

// How a teleport sends on what has arrived. Its own directions turn with the teleport.
enum class ETeleportMode {
    ApplyForce, // at rest, then shot
    KeepSpeedAndDirection,
    ApplyForceToSpeedAndDirection, // players keep their speed and get more; bodies have the given one
    PortalBehaviour,               // leaves this one as it came into the other
    KeepSpeedApplyDirection
};

// The other of two that stand in one template each, side by side: portals, doors.
template<class T>
Ref<T> FindPair(const T& one, const Transform& root, const std::string& kind)
{
    const Ref<Transform> both = root.Parent();
    if (!both) {
        D::GameWarning("Can not find " + kind + " parent pair object for : " + root.object->name);
        return {};
    }
    const std::vector<Ref<T>> pair = both->object->AllInChildren<T>();
    if (pair.size() == 2)
        return pair[pair[0] == &one];
    D::GameWarning("Can not find pair " + kind + " for : " + root.object->name);
    return {};
}

// Takes players and bodies elsewhere: to a fixed place, or to another teleport, which sends them on in its own way. For a moment neither
// takes them back.
class GenericTeleport : public BRGameObject {
public:
    Delegate<Ref<SceneObject>> ObjectTeleportedEvent; // a player's object or a body's, at both ends

    Ref<Transform> m_TeleportToTransform;
    Ref<GenericTeleport> m_TeleportToTeleport;
    ETeleportMode m_TeleportMode = ETeleportMode::ApplyForce;
    bool m_ApplyReflect = true;      // portals map a body's direction; else it leaves straight ahead
    Vector3 m_ShootForce{0};         // newton seconds or metres a second
    Vector3 m_NormalVector{0, 0, 1}; // of the entry; zero: its forward
    RandomSpan m_ExtraShootForce;    // newton seconds forwards, for players, a moment later

    // Called on the exit, which may still be closed to them.
    virtual void TeleportToMe(SceneObject& body, GenericTeleport& from, bool ignoreTeleportBlock = false);
    virtual void TeleportToMe(ServerPlayer& player, GenericTeleport& from, bool ignoreTeleportBlock = false);
    Ref<GenericTeleport> LastEntry() const { return m_LastEntry; } // through which its last passenger has come

    void OnFirstFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnDisable() override { m_ClosedUntil.clear(); }

protected:
    static constexpr float EntryBlockTime = .15f; // seconds, for players

    static Ref<ServerPlayer> PlayerOf(const Collider& entering); // some hang below the body that enters
    bool IsClosedTo(const SceneObject& passenger) const;
    void CloseTo(const SceneObject& passenger, float seconds);
    void SendToTarget(ServerPlayer& player);
    void SendToTarget(RigidBody& body);
    bool HasWay() const { return m_TeleportToTransform || m_TeleportToTeleport; }

    virtual void Leave(ServerPlayer& player) {} // for the other one
    virtual void ShootObject(RigidBody& body, Transform& enterPortal, Transform& exitPortal);
    virtual void ShootPlayer(ServerPlayer& player, Vector3 position, Transform& enterPortal, Transform& exitPortal);

    LayerMask m_FilterLayers;          // whom it takes
    float m_TeleportBackBlockTime = 1; // seconds

private:
    void Move(SceneObject& passenger, Vector3 position) const;
    Routine ShootExtraCR(Ref<ServerPlayer> player);

    Ref<Transform> m_PrefabRoot;             // of a door: its parent holds the other one too
    bool m_DisableFXWhileTeleporting = true; // trails and drops do not reach across the level
    bool m_ApplyRotationBeforePhysics = false;
    bool m_UseWorldForce = false;              // for players that are shot
    float m_MassReferenceForAppliedForce = -1; // kilograms that the force is meant for; −1: for all
    Vector3 m_PositionOffset{0};               // metres, for bodies that arrive

    Ref<GenericTeleport> m_LastEntry;
    std::map<uint64_t, double> m_ClosedUntil; // game time, by the object's id

    CLASS(GenericTeleport, BRGameObject, m_TeleportToTransform, m_TeleportToTeleport, m_TeleportMode, m_ApplyReflect, m_ShootForce,
          m_NormalVector, m_ExtraShootForce, m_FilterLayers, m_TeleportBackBlockTime, m_PrefabRoot, m_DisableFXWhileTeleporting,
          m_ApplyRotationBeforePhysics, m_UseWorldForce, m_MassReferenceForAppliedForce, m_PositionOffset)
};
