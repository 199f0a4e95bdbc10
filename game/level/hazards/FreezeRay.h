#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioHelper.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/level/SceneContext.h"
#include "game/fx/ParticleHelper.h"

class FSMState;
class ServerPlayer;

// A beam that freezes players who touch it. It ends at the first obstacle or player.
class FreezeRay : public BRGameObject, public ISceneContextInjector {
public:
    Delegate<ServerPlayer&> PlayerHitByRayEvent; // raised in every frame in which the ray hits a player

    bool RayEnabled = true;
    bool AffectPlayers = true;
    void Toggle(bool show); // shows or hides only the line; the ray keeps working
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

    Ref<LineRenderer> m_Linerenderer; // the ray works while this renderer's object is active
    Ref<Transform> m_RayStart, m_RayEnd;
    LayerMask m_GroundLayerMask, m_PlayerLayerMask; // the ray stops at objects on any of these layers
    bool m_EnableOnStart = false;
    bool m_DisableOnPlayerHit = false; // freeze only the first player hit
    Ref<Animator> m_Animator;          // of the machine that emits the ray
    AudioList::Sounds m_SfxWhenActive = AudioList::Sounds::NONE;
    ParticleList::ParticleSystems m_ContactParticle = ParticleList::ParticleSystems::NONE;
    bool m_ShouldOnlyPlayInGameplay = true; // stop the sound when results are shown

    AudioClipHandle m_ActiveSFXHandle;
    Ref<RididiParticleSystem> m_ActiveContactParticle;
    bool m_HasEnteredResultScreen = false;

    CLASS(FreezeRay, BRGameObject, RayEnabled, AffectPlayers, m_Linerenderer, m_RayStart, m_RayEnd, m_GroundLayerMask, m_PlayerLayerMask,
          m_EnableOnStart, m_DisableOnPlayerHit, m_Animator, m_SfxWhenActive, m_ContactParticle, m_ShouldOnlyPlayInGameplay)
};
