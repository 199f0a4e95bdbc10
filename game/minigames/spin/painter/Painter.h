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
        Vector2 PlayerBrushSizeMin{0}, PlayerBrushSizeMax{0}; // size of a stamp, as a multiple of its texture's size
        int PlayerRayCount = 0;                               // extra stamps around the central one, in each frame
        float ConeAngle = 0;                                  // angle of the cone in which the extra stamps lie, in degrees

        RECORD(PlayerBrushSizeMin, PlayerBrushSizeMax, PlayerRayCount, ConeAngle)
    };
    // Players paint with the default only after their bucket was stolen, until they take one again.
    PaintingSettings PlayerPaintingSettingsDefault{Vector2(.5f), Vector2(1), 2, 70};
    PaintingSettings PlayerPaintingSettingsWithBucket{Vector2(.5f), Vector2(2), 3, 105};

    // A bucket empties until the end of the game
    float PaintBurstWhenBucketSteal = 20;                   // drops a second when it changes hands
    float PaintAmountOnStart = 17, PaintAmountOnTheEnd = 2; // drops for each metre
    float PaintBucketSizeAtTheEnd = .3f;

    int PixelsForPoint = 600;                           // painted pixels of the floor's texture that are worth one point
    float PointsUpdateInterval = .5f;                   // seconds
    float DizzyDuration = 2;                            // seconds
    float BucketLostThrowStrength = 3;                  // newton seconds with which a dizzy player's bucket flies away
    std::vector<std::string> IntroAnimsTurnOffHeadGear; // animation clips in which hats are hidden, because they would be in the way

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
