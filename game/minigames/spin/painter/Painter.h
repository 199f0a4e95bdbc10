#pragma once
#include "game/camera/CameraControllers.h"
#include "game/framework/level/Minigame.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/minigames/spin/RotateMoveRules.h"
#include "game/ui/host/UIServerGeneric.h"

class PainterGameState;

class PainterRules : public RotateMoveRules {
public:
    static constexpr const char* LevelName = "Painter";
    static Ref<PainterRules> Instance() { return RulesOfLevel<PainterRules>(); }

    struct PaintingSettings {
        Vector2 PlayerBrushSizeMin{0}, PlayerBrushSizeMax{0}; // of a stamp, times its picture's
        int PlayerRayCount = 0;                               // stamps beside the middle one, in each frame …
        float ConeAngle = 0;                                  // … and how far beside it, in degrees

        RECORD(PlayerBrushSizeMin, PlayerBrushSizeMax, PlayerRayCount, ConeAngle)
    };
    PaintingSettings PlayerPaintingSettingsDefault{Vector2(.5f), Vector2(1), 2, 70};     // of who was robbed of a bucket
    PaintingSettings PlayerPaintingSettingsWithBucket{Vector2(.5f), Vector2(2), 3, 105}; // of who has one, or never had

    // A bucket gets emptier until the end
    float PaintBurstWhenBucketSteal = 20;                   // drops a second when it changes hands
    float PaintAmountOnStart = 17, PaintAmountOnTheEnd = 2; // drops a metre
    float PaintBucketSizeAtTheEnd = .3f;

    int PixelsForPoint = 600;                           // of the floor's picture
    float PointsUpdateInterval = .5f;                   // seconds
    float DizzyDuration = 2;                            // seconds
    float BucketLostThrowStrength = 3;                  // newton seconds with which a dizzy player's bucket flies away
    std::vector<std::string> IntroAnimsTurnOffHeadGear; // clips in which a hat would be in the way

    CLASS(PainterRules, RotateMoveRules, PlayerPaintingSettingsDefault, PlayerPaintingSettingsWithBucket, PaintBurstWhenBucketSteal,
          PaintAmountOnStart, PaintAmountOnTheEnd, PaintBucketSizeAtTheEnd, PixelsForPoint, PointsUpdateInterval, DizzyDuration,
          BucketLostThrowStrength, IntroAnimsTurnOffHeadGear)
};

class PainterPlayerManager : public ServerPlayerManager {
protected:
    Vector3 DisplacementPositionForPlayer(int playerIndex) const override { return Forward * (3 + playerIndex); }

    CLASS(PainterPlayerManager, ServerPlayerManager)
};

class PainterServerSceneContext
    : public MinigameSceneContext<PainterRules, PainterGameState, PainterPlayerManager, UIServerGameSpecific, MinigameCameraBase> {
public:
    Ref<::PainterRules> PainterRules() { return SpecificRules(); }

    CLASS(PainterServerSceneContext, SceneContext)
};
struct IPainterSceneContextInjector {
    Ref<PainterServerSceneContext> PainterSceneContext;
};
