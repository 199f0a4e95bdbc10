#pragma once
#include "game/framework/contacts/BouncePlayerOnCollision.h"

// Objects that throw bodies and players back when they touch them.

// Throws bodies back like a spring: the faster they hit it, the stronger the push.
class GenericBouncer : public BRGameObject {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;

private:
    Vector2 m_ExtraForceSpan{0}; // newton seconds: for a body at rest, and for a fast one
    LayerMask m_BouncableObjects;

    Ref<Collider> m_Collider;

    CLASS(GenericBouncer, BRGameObject, m_ExtraForceSpan, m_BouncableObjects)
};

// Pushes bodies away from the point of contact.
class GenericPusher : public BRGameObject {
public:
    enum class Axis { x, y, z, None };

    void OnContactStart(const Contact& contact) override;

private:
    Axis m_25DAxis = Axis::y;    // no push along this axis
    Vector2 m_ExtraForceSpan{0}; // newton seconds, random within this range
    LayerMask m_BouncableObjects;

    CLASS(GenericPusher, BRGameObject, m_25DAxis, m_ExtraForceSpan, m_BouncableObjects)
};

// A plant that blows players into the air, with less force if it hangs upside down.
class GenericFartPlant : public BouncePlayerOnCollision {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override;

    CLASS(GenericFartPlant, BouncePlayerOnCollision)
};

// A drum that glows and gives bonus time to the player who hits it, but does not throw anyone. Subclasses define how long it glows.
class GlowingBouncingBongo : public BouncePlayerOnCollision {
public:
    virtual float GetGlowingDuration() const = 0; // seconds
    virtual void OnStartGlowing(ServerPlayer& player);

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;

    Vector3 Directed(Vector3 force) const; // the force, redirected if m_ForceApplyNormal is set

    bool m_StartBonusMode = true;
    bool m_ForceApplyNormal = false; // throw along the drum's up axis, whatever the direction of the hit
    std::string m_AnimationTriggerName;

private:
    Routine GlowingCR();

    RoutineHandle m_GlowingCoroutine;

    CLASS(GlowingBouncingBongo, BouncePlayerOnCollision, m_StartBonusMode, m_ForceApplyNormal, m_AnimationTriggerName)
};

// A drum for all minigames: it glows, and throws players by pushing their ragdolls. `GameRules` sets default force and glow time.
class BouncingBongo : public GlowingBouncingBongo {
protected:
    void OnInit() override;
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override;
    float GetGlowingDuration() const override;

    CLASS(BouncingBongo, GlowingBouncingBongo)
};
