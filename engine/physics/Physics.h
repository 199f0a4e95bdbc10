#pragma once
#include "Colliders.h"
#include "RigidBody.h"

namespace engine {
struct ContactPoint {
    Vector3 position, normal; // the normal points to the object that receives the event
};

// The argument of OnContactStart, OnContactStay and OnContactEnd.
struct Contact {
    Ref<Collider> own;
    Ref<Collider> collider;               // the other object's, like `body` and `object`
    Ref<RigidBody> body;                  // null for static level geometry
    Ref<SceneObject> object;              // has the body, or the collider if there is no body
    Vector3 relativeVelocity;             // the other's velocity minus the receiver's, before they bounced
    Vector3 impulse;                      // newton seconds, applied to the receiver
    std::span<const ContactPoint> points; // at least one
};

struct RayHit {
    Ref<Collider> collider;
    Vector3 point, normal;
    float distance = 0;
    Vector2 textureCoordinate; // meshes only
};

enum class Triggers { Include, Ignore }; // whether a query finds trigger colliders

// Queries of the physics world. They see all transforms written so far and ignore which layers collide with each other. Casts never hit a
// collider that they start inside.
struct Physics {
    static bool CastRay(Vector3 origin, Vector3 direction, RayHit& hit, float length = Infinity, LayerMask layers = AllLayers,
                        Triggers triggers = Triggers::Include);
    static bool CastLine(Vector3 from, Vector3 to, RayHit& hit, LayerMask layers = AllLayers, Triggers triggers = Triggers::Include);
    static bool CastSphere(Vector3 origin, float radius, Vector3 direction, RayHit& hit, float length = Infinity,
                           LayerMask layers = AllLayers, Triggers triggers = Triggers::Include);
    static bool CastRayAt(Collider& collider, Vector3 origin, Vector3 direction, RayHit& hit, float length = Infinity);
    // Nearest first.
    static std::vector<RayHit> CastRayAll(Vector3 origin, Vector3 direction, float length = Infinity, LayerMask layers = AllLayers,
                                          Triggers triggers = Triggers::Include);
    static std::vector<RayHit> CastSphereAll(Vector3 origin, float radius, Vector3 direction, float length = Infinity,
                                             LayerMask layers = AllLayers, Triggers triggers = Triggers::Include);
    // In the order of creation.
    static std::vector<Ref<Collider>> CollidersInSphere(Vector3 center, float radius, LayerMask layers = AllLayers,
                                                        Triggers triggers = Triggers::Include);
    static int CollidersInSphere(Vector3 center, float radius, std::span<Ref<Collider>> buffer, LayerMask layers = AllLayers,
                                 Triggers triggers = Triggers::Include); // returns how many it wrote to the buffer; drops the rest
    static std::vector<Ref<Collider>> CollidersInBox(Vector3 center, Vector3 halfSize, Quaternion rotation = Quaternion(1, 0, 0, 0),
                                                     LayerMask layers = AllLayers, Triggers triggers = Triggers::Include);

    // Lets two colliders pass through each other until this is called with `ignore` false or one of them is destroyed. Repeating a call is
    // cheap.
    static void IgnorePair(Collider& one, Collider& other, bool ignore = true);
    static bool AreTouching(const Collider& one, const Collider& other); // true from the contact's start event to its end event

    static inline Vector3 gravity{0, -9.81f, 0}; // metres per second squared; each scene starts with this value

    static void Advance(double gameTime); // called once per frame: runs the physics steps that are due
    static void BeginScene();             // called when the old scene has been destroyed
};
}
