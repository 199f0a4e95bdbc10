#pragma once
#include "Colliders.h"
#include "RigidBody.h"

namespace engine {
struct ContactPoint {
    Vector3 position, normal; // the normal points to the receiver
};

// What OnContactStart, OnContactStay and OnContactEnd are told.
struct Contact {
    Ref<Collider> own;
    Ref<Collider> collider;               // the other's, like the next two
    Ref<RigidBody> body;                  // none when it is level
    Ref<SceneObject> object;              // that carries the body, or else the collider
    Vector3 relativeVelocity;             // the other's minus one's own, before anything bounced
    Vector3 impulse;                      // newton seconds, what the receiver got
    std::span<const ContactPoint> points; // at least one
};

struct RayHit {
    Ref<Collider> collider;
    Vector3 point, normal;
    float distance = 0;
    Vector2 textureCoordinate; // of meshes
};

enum class Triggers { Hit, Pass };

// Questions about the world. They see every written transform, ignore which layers touch each other, and never hit a collider they start
// in.
struct Physics {
    static bool CastRay(Vector3 origin, Vector3 direction, RayHit& hit, float length = Infinity, LayerMask layers = AllLayers,
                        Triggers triggers = Triggers::Hit);
    static bool CastLine(Vector3 from, Vector3 to, RayHit& hit, LayerMask layers = AllLayers, Triggers triggers = Triggers::Hit);
    static bool CastSphere(Vector3 origin, float radius, Vector3 direction, RayHit& hit, float length = Infinity,
                           LayerMask layers = AllLayers, Triggers triggers = Triggers::Hit);
    static bool CastRayAt(Collider& collider, Vector3 origin, Vector3 direction, RayHit& hit, float length = Infinity);
    // Nearest first.
    static std::vector<RayHit> CastRayAll(Vector3 origin, Vector3 direction, float length = Infinity, LayerMask layers = AllLayers,
                                          Triggers triggers = Triggers::Hit);
    static std::vector<RayHit> CastSphereAll(Vector3 origin, float radius, Vector3 direction, float length = Infinity,
                                             LayerMask layers = AllLayers, Triggers triggers = Triggers::Hit);
    // In the order of creation.
    static std::vector<Ref<Collider>> InSphere(Vector3 center, float radius, LayerMask layers = AllLayers,
                                               Triggers triggers = Triggers::Hit);
    static int InSphere(Vector3 center, float radius, std::span<Ref<Collider>> buffer, LayerMask layers = AllLayers,
                        Triggers triggers = Triggers::Hit); // fills at most the buffer
    static std::vector<Ref<Collider>> InBox(Vector3 center, Vector3 halfSize, Quaternion rotation = Quaternion(1, 0, 0, 0),
                                            LayerMask layers = AllLayers, Triggers triggers = Triggers::Hit);

    // They pass through each other until it is taken back or one of them is destroyed. Saying it again costs nothing.
    static void IgnorePair(Collider& one, Collider& other, bool ignore = true);
    static bool AreTouching(const Collider& one, const Collider& other); // they were told of it, and of no end

    static inline Vector3 gravity{0, -9.81f, 0}; // each scene begins with this one

    static void Advance(double gameTime); // the frame's: runs the steps that are due
    static void BeginScene();             // the frame's: when the old scene is gone
};
}
