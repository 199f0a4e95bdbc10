#pragma once
#include "game/foundation/ObjectPool.h"
#include "game/framework/contacts/BouncePlayerOnCollision.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "Volley.h"

// Objects on the court that interact with balls and players.

// A bumper that throws in an extra ball when a ball or an ape touches it. Extra balls are only in the way; nobody scores with them.
class VolleyExtraBallSpawner : public InLevel<BRGameObject, IVolleySceneContextInjector> {
public:
    void OnContactStart(const Contact& contact) override;

private:
    bool ThrowInBall(); // false: all balls of the pool are in use
    void OnVolleyBallCollisionEnterEvent(const Contact& contact, Ref<SceneObject> ball);
    Routine BlockSpawning(float time);

    Ref<BRObjectPool> m_BallPool;
    std::vector<Ref<Transform>> m_SpawnPoints;
    // Degrees. 0 to just below 90: from right to down. 90 to 180: from diagonally down and left to left.
    float m_DirectionSpanMin = 0, m_DirectionSpanMax = 180;
    Vector2 m_VelocitySpan{0};    // lowest and highest speed in metres per second; if neither is above 0, the ball just falls
    float m_SpawnBlockTime = .5f; // minimum seconds between two extra balls

    RoutineHandle m_BlockSpawnCoroutine;

    CLASS(VolleyExtraBallSpawner, BRGameObject, m_BallPool, m_SpawnPoints, m_DirectionSpanMin, m_DirectionSpanMax, m_VelocitySpan,
          m_SpawnBlockTime)
};

// A ball that flies over the net when an ape leaps into it towards the net, and hardly bounces off other apes. After a hard hit above the
// net it trails fire.
class VolleyFireball : public BRGameObject {
public:
    bool IsBurning() const { return m_Fire->IsActive(); }

    void OnEnable() override { m_Fire->SetActive(false); }
    void OnContactStart(const Contact& contact) override;

private:
    void FlyBack(VolleyPlayer& player);
    Routine BurnCR();

    Ref<SceneObject> m_Fire;
    Vector2 m_ReturnVelocity{7, 4.5f}; // metres per second on its next return: x towards the other team, y up
    float m_ReturnLoss = .5f;          // metres per second that y loses with each return, so that every rally ends
    float m_Bounce = .25f;             // share of its speed that it keeps when it hits an ape that does not leap at it
    float m_HardHit = 4.5f;            // metres per second between ball and ape that count as a hard hit
    float m_NetHeight = 2.4f;          // metres
    float m_BurnsFor = 1.2f;           // seconds

    double m_HitAt = -Infinity; // game time
    RoutineHandle m_Burning;

    CLASS(VolleyFireball, BRGameObject, m_Fire, m_ReturnVelocity, m_ReturnLoss, m_Bounce, m_HardHit, m_NetHeight, m_BurnsFor)
};

// A ring where the ball will land, in the colour of the player who is best placed to save it. The ring shrinks as the ball approaches, and
// dots show the ball's path.
class VolleyLandingSpot : public InLevel<BRGameObject, IVolleySceneContextInjector> {
public:
    Ref<ServerPlayer> WhoseBall() const { return m_Saver; } // null: no ball is in play

    void OnFrame() override;

private:
    static constexpr float Step = 1 / 30.f; // seconds
    // The ball's positions until it lands, one per Step. The net is at x = 0.
    std::vector<Vector3> PredictFlight(const SceneObject& ball) const;
    void ShowPath();
    Ref<ServerPlayer> BestPlaced(EPlayerTeam team) const;

    Ref<BallManager> m_Balls;
    Ref<SceneObject> m_Ring;
    std::vector<Ref<SceneObject>> m_Dots;                           // the last one is the nearest to the ground
    float m_HalfWidth = 7.5f, m_NetHeight = 2.4f, m_Ceiling = 7.2f; // metres, of the court

    std::vector<Vector3> m_Path;
    Ref<ServerPlayer> m_Saver;

    CLASS(VolleyLandingSpot, BRGameObject, m_Balls, m_Ring, m_Dots, m_HalfWidth, m_NetHeight, m_Ceiling)
};

// A springy plant. Plants that hang upside down are weaker.
class VolleyBouncingPlant : public InLevel<BouncePlayerOnCollision, IVolleySceneContextInjector> {
protected:
    void GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint) override;
    float DownFactor() const override { return volleySceneContext->VolleyRules()->BongoDownFactor; }

    CLASS(VolleyBouncingPlant, BouncePlayerOnCollision, m_OtherCollidersInPrefab, m_ExtraForceSpan, m_ExtraForceMultiplier, m_SoundToPlay,
          m_OnHitAnimationTrigger, m_Animator)
};

// Stings apes, which throws them off the surface to which they stick.
class VolleyWobbleDetacher : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnPlayerTriggerEnter(Collider& other, Ref<SceneObject> sender);

    Ref<CollisionEventSender> m_PlayerTrigger;
    Vector3 m_ForceToApply{0}; // newton seconds
    Ref<Animator> m_Animator;  // receives the trigger "Hit"; may be null

    CLASS(VolleyWobbleDetacher, BRGameObject, m_PlayerTrigger, m_ForceToApply, m_Animator)
};
