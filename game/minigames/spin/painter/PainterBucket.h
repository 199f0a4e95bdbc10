#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/audio/AudioHelper.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/fx/PaintReceiver.h"
#include "game/session/PlayerData.h"

// The bucket that everybody wants: whoever carries it paints broadly, and it splashes.
class PainterBucket : public BRGameObject {
public:
    void SetPaintSplashAmountRateOverTime(float drops) { m_PaintSplashPS->rateOverTime = drops; }         // a second
    void SetPaintSplashAmountRateOverDistance(float drops) { m_PaintSplashPS->rateOverDistance = drops; } // a metre
    void SetSplashPaint(Ref<PlayerData> player, const PaintBrush& brush); // whose paint is in it, and what a drop leaves
    void TurnOffParticleEmission(bool turnOff);
    void Pour(bool pours) { m_Pour->SetActive(pours); } // while it is dragged along
    void SetFullness(float scale);                      // of what is seen of it

    void OnCreate() override;
    void OnDestroy() override;

private:
    void StopSpilling(const OnRoundResultsStartedEvent&) { m_BucketSpillSound.StopAndRelease(); }

    Ref<ParticleSystem> m_PaintSplashPS;
    Ref<Transform> m_Visuals;
    Ref<SceneObject> m_Anybodys; // everybody's colours on its paint, until somebody has taken it
    Ref<SceneObject> m_Pour;
    float m_SizeBefore = 1.5f; // until somebody has taken it: it is what everybody shall see first

    float m_Fullness = 1;
    bool m_WasTaken = false;

    AudioClipHandle m_BucketSpillSound;

    CLASS(PainterBucket, BRGameObject, m_PaintSplashPS, m_Visuals, m_Anybodys, m_Pour, m_SizeBefore)
};

// Beside a particle system: its drops paint the ground where they land.
class PainterParticleCollision : public BRGameObject, public PaintBrush {
public:
    void SetBrush(const PaintBrush& brush); // a drop leaves its stamps, larger or smaller

    void OnParticleHits(SceneObject& other, std::span<const ParticleHit> hits) override;

private:
    float m_DropSize = 1; // of the brush's stamps

    CLASS(PainterParticleCollision, BRGameObject, m_DropSize)
};
