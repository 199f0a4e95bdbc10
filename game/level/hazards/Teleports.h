#pragma once
#include "game/foundation/BRMonoBehaviour.h"
#include "game/foundation/D.h"
#include "game/foundation/RandomSpan.h"
#include "TeleportParams.h"

class ServerPlayer;

// How a teleport launches what has arrived. `m_ShootForce` is in the teleport's local space, except where noted.
enum class ETeleportMode {
    ApplyForce, // stop, then apply m_ShootForce
    KeepSpeedAndDirection,
    ApplyForceToSpeedAndDirection, // players: velocity + m_ShootForce; bodies: m_ShootForce in world space replaces the velocity
    PortalBehaviour,               // map the velocity from the entry to this teleport
    KeepSpeedApplyDirection
};

// Finds the counterpart of a portal or door. Each of the two is in its own template, and both templates have the same parent.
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

// Teleports players and bodies to a fixed position, or to another teleport, which launches them in its own mode. For a moment, neither of
// the two teleports them again.
class GenericTeleport : public BRGameObject {
public:
    Delegate<Ref<SceneObject>> ObjectTeleportedEvent; // passes the player's or body's object; raised by the entry and the exit

    Ref<Transform> m_TeleportToTransform;
    Ref<GenericTeleport> m_TeleportToTeleport;
    ETeleportMode m_TeleportMode = ETeleportMode::ApplyForce;
    bool m_ApplyReflect = true;      // PortalBehaviour: true maps a body's direction to the exit, false shoots it straight out
    Vector3 m_ShootForce{0};         // newton seconds or metres per second, depending on the mode
    Vector3 m_NormalVector{0, 0, 1}; // of the entry, in its local space; zero: its forward axis
    RandomSpan m_ExtraShootForce;    // newton seconds; pushes players forwards a moment after they arrive

    // Move the passenger from the entry `from` to this exit. They do nothing while the exit is blocked for this passenger, unless
    // `ignoreTeleportBlock` is set.
    virtual void TeleportToMe(SceneObject& body, GenericTeleport& from, bool ignoreTeleportBlock = false);
    virtual void TeleportToMe(ServerPlayer& player, GenericTeleport& from, bool ignoreTeleportBlock = false);
    Ref<GenericTeleport> LastEntry() const { return m_LastEntry; } // the teleport from which the last passenger came

    void OnFirstFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnDisable() override { m_ClosedUntil.clear(); }

protected:
    static constexpr float EntryBlockTime = .15f; // seconds for which an entry ignores a player that it has just teleported

    static Ref<ServerPlayer> PlayerOf(const Collider& entering); // some players are children of the body that enters
    bool IsClosedTo(const SceneObject& passenger) const;
    void CloseTo(const SceneObject& passenger, float seconds);
    void SendToTarget(ServerPlayer& player);
    void SendToTarget(RigidBody& body);
    bool HasTarget() const { return m_TeleportToTransform || m_TeleportToTeleport; }

    virtual void Leave(ServerPlayer& player) {} // called on the entry when a player leaves for the exit
    virtual void ShootObject(RigidBody& body, Transform& enterPortal, Transform& exitPortal);
    virtual void ShootPlayer(ServerPlayer& player, Vector3 position, Transform& enterPortal, Transform& exitPortal);

    LayerMask m_FilterLayers;          // layers that it teleports
    float m_TeleportBackBlockTime = 1; // seconds for which an exit ignores its passenger, and an entry a body that it has sent

private:
    void Move(SceneObject& passenger, Vector3 position) const;
    Routine ShootExtraCR(Ref<ServerPlayer> player);

    Ref<Transform> m_PrefabRoot;             // root of a door's template; its parent also contains the other door
    bool m_DisableFXWhileTeleporting = true; // so that trails and particles don't stretch across the level
    bool m_ApplyRotationBeforePhysics = false;
    bool m_UseWorldForce = false;              // m_ShootForce is in world space, for players in ApplyForce mode
    float m_MassReferenceForAppliedForce = -1; // kilograms for which the force is meant, scaled for other masses; −1: same force for all
    Vector3 m_PositionOffset{0};               // metres, added to the position of arriving bodies

    Ref<GenericTeleport> m_LastEntry;
    std::map<uint64_t, double> m_ClosedUntil; // game time, by the object's id

    CLASS(GenericTeleport, BRGameObject, m_TeleportToTransform, m_TeleportToTeleport, m_TeleportMode, m_ApplyReflect, m_ShootForce,
          m_NormalVector, m_ExtraShootForce, m_FilterLayers, m_TeleportBackBlockTime, m_PrefabRoot, m_DisableFXWhileTeleporting,
          m_ApplyRotationBeforePhysics, m_UseWorldForce, m_MassReferenceForAppliedForce, m_PositionOffset)
};
