#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioHelper.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/level/SceneContext.h"
#include "game/fx/ParticleHelper.h"

class FSMState;
class ServerPlayer;

// A beam that freezes whoever stands in it. It reaches to the first thing in its way.
class FreezeRay : public BRGameObject, public ISceneContextInjector {
public:
    Delegate<ServerPlayer&> PlayerHitByRayEvent; // in each frame in which it touches one

    bool RayEnabled = true;
    bool AffectPlayers = true;
    void Toggle(bool show); // the line only
    void ResetAnimationsTrigger(const std::string& name);
    void StopAudio(); // for the rest of the level

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void OnEnterResult(const GameplayEnterResultEvent&) { StopAudio(); }
    void OnRoundResults(const OnRoundResultsStartedEvent&) { StopAudio(); }
    void OnStateChanged(FSMState* state);
    void UpdateRay();
    void HitPlayer(const Collider& hit);
    void MarkContact(Vector3 point, Vector3 normal);
    void SwitchOff();

    Ref<LineRenderer> m_Linerenderer; // while its object is active the ray runs
    Ref<Transform> m_RayStart, m_RayEnd;
    LayerMask m_GroundLayerMask, m_PlayerLayerMask; // both stop it
    bool m_EnableOnStart = false;
    bool m_DisableOnPlayerHit = false; // only the first one freezes
    Ref<Animator> m_Animator;          // of the machine that throws it
    AudioList::Sounds m_SfxWhenActive = AudioList::Sounds::NONE;
    ParticleList::ParticleSystems m_ContactParticle = ParticleList::ParticleSystems::NONE;
    bool m_ShouldOnlyPlayInGameplay = true; // its sound

    AudioClipHandle m_ActiveSFXHandle;
    Ref<RididiParticleSystem> m_ActiveContactParticle;
    bool m_HasEnteredResultScreen = false;

    CLASS(FreezeRay, BRGameObject, RayEnabled, AffectPlayers, m_Linerenderer, m_RayStart, m_RayEnd, m_GroundLayerMask, m_PlayerLayerMask,
          m_EnableOnStart, m_DisableOnPlayerHit, m_Animator, m_SfxWhenActive, m_ContactParticle, m_ShouldOnlyPlayInGameplay)
};
