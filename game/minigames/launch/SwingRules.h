#pragma once
#include "game/framework/level/GameRules.h"

// What all games share in which apes swing. They begin with settings/Rules/Swinging. Apes weigh 10 kg: an impulse of 90 newton seconds is
// 9 metres a second. Turning is in degrees a second.
class SwingRules : public GameRules {
public:
    // Before the first press
    bool FakeAttachOnIdle = true;     // it hangs on the nearest sling
    bool ReleaseSlingOnStart = false; // and all are let go when the game begins

    // Catching a sling
    float MaxArmLenght = 5;                // metres in which it is caught
    float MaxCheckNearestSlingLength = 12; // … in which the arm reaches out for it
    float MinArmLenght = 1;                // who is nearer is not held yet
    float RopeLength = 1.5f;               // metres that the arm has soon after the catch
    float RopeSecond = 0;                  // metres more for whoever is not alone on a sling: they lie inside each other less
    float RopePullSpeed = 4;               // metres a second in which it gets there

    // Whirling
    bool m_ClampGubboEntrySpeed = true; // the speed with which it comes counts within these bounds, in metres a second
    RandomSpan GubboEntrySpeed{4, 10};
    float FakeGravityModifier = .5f;       // how much it prefers to turn downwards
    float RotationSpeedModifier = .5f;     // of the speed with which it comes
    bool m_ClampEnterRotationSpeed = true; // at the catch
    RandomSpan EnterRotationSpeed{100, 250};
    float MinRotationSpeed = 250, MaxRotationSpeed = 380;                   // it grows up to the first, then up to the second
    float TimeBeforeReachingMinSpeed = 10, TimeBeforeReachingMaxSpeed = 10; // seconds that each would take from rest
    bool StopRotatorOnCollision = false;                                    // who touches the ground stops
    float MaxRididIpeed = 12;                                               // metres a second, of its pelvis

    // Letting go
    RandomSpan ReleaseForceSpan{65, 130};                                    // who hangs still, and who is fast
    ValueCurve ReleaseSpeedModifierCurve = ValueCurve::Linear(0, 0, .5f, 1); // by the seconds since the catch

    // An arrow on each ape: SwingSlingArrow
    Ref<SceneObject> SlingArrowPrefab; // none: it has none
    float SlingArrowRotSpeed = 1080;   // degrees a second
    float SlingArrowScaleSpeed = 20;   // times its length in a second

    // Drums
    RandomSpan BongoExtraForce{75, 110};
    float BongoDownFactor = .75f; // of those that hang

    // Whether players meet each other
    bool CollideWhenAttached = true, CollideWhenInAir = true, CollideWhenIdle = false;

    CLASS(SwingRules, GameRules, FakeAttachOnIdle, ReleaseSlingOnStart, MaxArmLenght, MaxCheckNearestSlingLength, MinArmLenght, RopeLength,
          RopeSecond, RopePullSpeed, m_ClampGubboEntrySpeed, GubboEntrySpeed, FakeGravityModifier, RotationSpeedModifier,
          m_ClampEnterRotationSpeed, EnterRotationSpeed, MinRotationSpeed, MaxRotationSpeed, TimeBeforeReachingMinSpeed,
          TimeBeforeReachingMaxSpeed, StopRotatorOnCollision, MaxRididIpeed, ReleaseForceSpan, ReleaseSpeedModifierCurve, SlingArrowPrefab,
          SlingArrowRotSpeed, SlingArrowScaleSpeed, BongoExtraForce, BongoDownFactor, CollideWhenAttached, CollideWhenInAir,
          CollideWhenIdle)
};
