#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/fx/PaintingSystem.h"
#include "game/session/PlayerData.h"

class PainterPlayer;

// Objects on the field.

// A balloon full of paint. It bursts when a player touches it, and leaves a large blot in that player's colour.
class PaintBomb2 : public PaintingSystem::PaintSplash {
public:
    void OnEnable() override;
    void OnTriggerEnter(Collider& other) override;
    void OnContactStart(const Contact& contact) override { OnTriggerEnter(*contact.collider); }

private:
    void BombHit(PainterPlayer& player);
    Routine PaintBombCoroutine();

    Ref<SceneObject> m_Balloon, m_Explosion; // visible before it bursts; visible from then on

    bool m_HasBurst = false;

    CLASS(PaintBomb2, PaintSplash, m_Balloon, m_Explosion)
};

// A pillar with a bucket on top. It fades away after it has been knocked over.
class PainterBucketPillar : public BRGameObject {
public:
    void OnFrame() override;
    void OnContactStart(const Contact& contact) override;

private:
    Routine Dissapear();

    float dissapearAngle = 45;  // degrees
    float dissapearTime = 1.5f; // seconds

    bool m_IsDisappearing = false;

    CLASS(PainterBucketPillar, BRGameObject, dissapearAngle, dissapearTime)
};

// Keeps a body fixed until the introduction is over, so that nobody can knock it over before.
class PillarInitializator : public BRGameObject {
public:
    void OnCreate() override;

private:
    void SetFree(const GameplayEndIntroToGameEvent&) { m_Body->kinematic = false; }

    Ref<RigidBody> m_Body;

    CLASS(PillarInitializator, BRGameObject)
};

// A button in the floor. It stays down until the player who stepped on it has left the larger zone around it.
class PainterButton : public BRGameObject {
public:
    void OnEnable() override;
    void OnTriggerEnter(Collider& other) override { Press(other); }
    void OnTriggerStay(Collider& other) override { Press(other); }
    void OnTriggerExit(Collider& other) override;

private:
    void Press(Collider& other);
    void Show(bool pressed);

    Ref<Animator> m_ButtonAnimator;

    Ref<ServerPlayer> m_PressedBy;

    CLASS(PainterButton, BRGameObject, m_ButtonAnimator)
};

// A player sits in it before the game.
class IntroBucket : public BRGameObject {
public:
    void SetOwner(Ref<PlayerData> player);
    void LetOut() { object->InChildren<Animator>()->SetTrigger("Jump"); }

    CLASS(IntroBucket, BRGameObject)
};
