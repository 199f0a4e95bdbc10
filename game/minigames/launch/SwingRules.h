#pragma once
#include "game/framework/level/GameRules.h"

// Rules shared by all minigames in which apes swing. Their settings inherit from settings/Rules/Swinging. Apes weigh 10 kg, so an impulse
// of 90 newton seconds gives 9 metres per second. Rotation speeds are in degrees per second.
class SwingRules : public GameRules {
public:
    // Before the first press
    bool FakeAttachOnIdle = true;     // apes hang on the nearest sling
    bool ReleaseSlingOnStart = false; // all apes are released when the game begins

    // Catching a sling
    float MaxArmLenght = 5;                // metres: slings within this distance can be caught
    float MaxCheckNearestSlingLength = 12; // metres: the arm reaches out for slings within this distance
    float MinArmLenght = 1;                // metres: the rope holds an ape only once the ape is this far from the sling
    float RopeLength = 1.5f;               // metres: the length that the rope gets soon after the catch
    float RopeSecond = 0;                  // extra metres for all but the first ape on a sling, so that they overlap less
    float RopePullSpeed = 4;               // metres per second at which the rope gets to that length

    // Whirling
    bool m_ClampGubboEntrySpeed = true;    // limits the arrival speed, which determines the rotation, to GubboEntrySpeed
    RandomSpan GubboEntrySpeed{4, 10};     // metres per second
    float FakeGravityModifier = .5f;       // how strongly the rotation prefers to begin downwards
    float RotationSpeedModifier = .5f;     // share of the arrival speed that becomes rotation
    bool m_ClampEnterRotationSpeed = true; // limits the rotation speed at the catch to EnterRotationSpeed, in degrees per second
    RandomSpan EnterRotationSpeed{100, 250};
    float MinRotationSpeed = 250, MaxRotationSpeed = 380;                   // the rotation accelerates to the first, then to the second
    float TimeBeforeReachingMinSpeed = 10, TimeBeforeReachingMaxSpeed = 10; // seconds that each speed would take from rest
    bool StopRotatorOnCollision = false;                                    // apes that touch the ground stop rotating
    float MaxRididIpeed = 12;                                               // speed limit of the pelvis, in metres per second

    // Letting go
    RandomSpan ReleaseForceSpan{65, 130};                                    // newton seconds for a still ape and for a fast one
    ValueCurve ReleaseSpeedModifierCurve = ValueCurve::Linear(0, 0, .5f, 1); // factor, by seconds since the catch

    // The arrow on each ape: SwingSlingArrow
    Ref<SceneObject> SlingArrowPrefab; // null: no arrow
    float SlingArrowRotSpeed = 1080;   // degrees per second
    float SlingArrowScaleSpeed = 20;   // growth per second, in full lengths

    // Drums
    RandomSpan BongoExtraForce{75, 110};
    float BongoDownFactor = .75f; // share of that force when a drum hangs upside down

    // Whether players collide with each other
    bool CollideWhenAttached = true, CollideWhenInAir = true, CollideWhenIdle = false;

    CLASS(SwingRules, GameRules, FakeAttachOnIdle, ReleaseSlingOnStart, MaxArmLenght, MaxCheckNearestSlingLength, MinArmLenght, RopeLength,
          RopeSecond, RopePullSpeed, m_ClampGubboEntrySpeed, GubboEntrySpeed, FakeGravityModifier, RotationSpeedModifier,
          m_ClampEnterRotationSpeed, EnterRotationSpeed, MinRotationSpeed, MaxRotationSpeed, TimeBeforeReachingMinSpeed,
          TimeBeforeReachingMaxSpeed, StopRotatorOnCollision, MaxRididIpeed, ReleaseForceSpan, ReleaseSpeedModifierCurve, SlingArrowPrefab,
          SlingArrowRotSpeed, SlingArrowScaleSpeed, BongoExtraForce, BongoDownFactor, CollideWhenAttached, CollideWhenInAir,
          CollideWhenIdle)
};
