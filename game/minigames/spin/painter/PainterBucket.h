#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/audio/AudioHelper.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/PaintReceiver.h"
#include "game/session/PlayerData.h"

// The bucket that players fight for. The player who carries it paints a wider trail, and the bucket splashes paint.
class PainterBucket : public BRGameObject {
public:
    void SetPaintSplashAmountRateOverTime(float drops) { m_PaintSplashPS->rateOverTime = drops; }         // for each second
    void SetPaintSplashAmountRateOverDistance(float drops) { m_PaintSplashPS->rateOverDistance = drops; } // for each metre
    void SetSplashPaint(Ref<PlayerData> player, const PaintBrush& brush); // whose paint is in it, and the brush with which its drops paint
    void TurnOffParticleEmission(bool turnOff);
    void Pour(bool pours) { m_Pour->SetActive(pours); } // true while it is dragged along
    void SetFullness(float scale);                      // scale of the visible bucket

    void OnCreate() override;
    void OnDestroy() override;

private:
    void StopSpilling(const OnRoundResultsStartedEvent&) { m_BucketSpillSound.StopAndRelease(); }

    Ref<ParticleSystem> m_PaintSplashPS;
    Ref<Transform> m_Visuals;
    Ref<SceneObject> m_UnclaimedPaint; // all players' colours on its paint, shown until it is first taken
    Ref<SceneObject> m_Pour;
    float m_UnclaimedScale = 1.5f; // scale until it is first taken: players should notice it before anything else

    float m_Fullness = 1;
    bool m_WasTaken = false;

    AudioClipHandle m_BucketSpillSound;

    CLASS(PainterBucket, BRGameObject, m_PaintSplashPS, m_Visuals, m_UnclaimedPaint, m_Pour, m_UnclaimedScale)
};

// Belongs on the object of a particle system, whose drops then paint the ground where they land.
class PainterParticleCollision : public BRGameObject, public PaintBrush {
public:
    void SetBrush(const PaintBrush& brush); // drops leave this brush's stamps, scaled by m_DropSize

    void OnParticleHits(SceneObject& other, std::span<const ParticleHit> hits) override;

private:
    float m_DropSize = 1; // scale of the brush's stamps

    CLASS(PainterParticleCollision, BRGameObject, m_DropSize)
};
