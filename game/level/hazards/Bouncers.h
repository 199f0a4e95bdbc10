#pragma once
#include "game/framework/contacts/BouncePlayerOnCollision.h"

// What throws bodies and players away when they run into it.

// Throws every body back like a spring: the faster it comes, the harder.
class GenericBouncer : public BRGameObject {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;

private:
    Vector2 m_ExtraForceSpan{0}; // newton seconds, for one that lies there and for a fast one
    LayerMask m_BouncableObjects;

    Ref<Collider> m_Collider;

    CLASS(GenericBouncer, BRGameObject, m_ExtraForceSpan, m_BouncableObjects)
};

// Shoves bodies away from where they touch it.
class GenericPusher : public BRGameObject {
public:
    enum class Axis { x, y, z, None };

    void OnContactStart(const Contact& contact) override;

private:
    Axis m_25DAxis = Axis::y;    // never along this one
    Vector2 m_ExtraForceSpan{0}; // newton seconds, at random
    LayerMask m_BouncableObjects;

    CLASS(GenericPusher, BRGameObject, m_25DAxis, m_ExtraForceSpan, m_BouncableObjects)
};

// A plant that blows players into the air. It may hang upside down, where it blows less.
class GenericFartPlant : public BouncePlayerOnCollision {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override;

    CLASS(GenericFartPlant, BouncePlayerOnCollision)
};

// A drum that throws nobody, but glows, and gives bonus time to whoever hits it. Each game says how long it glows.
class GlowingBouncingBongo : public BouncePlayerOnCollision {
public:
    virtual float GetGlowingDuration() const = 0; // seconds
    virtual void OnStartGlowing(ServerPlayer& player);

protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;

    Vector3 Directed(Vector3 force) const; // as it throws

    bool m_StartBonusMode = true;
    bool m_ForceApplyNormal = false; // straight off the skin, however one comes
    std::string m_AnimationTriggerName;

private:
    Routine GlowingCR();

    RoutineHandle m_GlowingCoroutine;

    CLASS(GlowingBouncingBongo, BouncePlayerOnCollision, m_StartBonusMode, m_ForceApplyNormal, m_AnimationTriggerName)
};

// A drum for all games: it glows, and throws apes that are nothing but a ragdoll, as strongly as the rules for all games say.
class BouncingBongo : public GlowingBouncingBongo {
protected:
    void OnInit() override;
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override;
    float GetGlowingDuration() const override;

    CLASS(BouncingBongo, GlowingBouncingBongo)
};
