#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// An effect that plays: goes with whom it follows, and takes a player's colour. Its systems stand below it, the main one first.
class RididiParticleSystem : public BRGameObject {
public:
    static constexpr int order = CamerasAreInPlace;

    void Play(); // again
    void Play(Vector3 position, Vector3 normal, Ref<Transform> followTransform, bool followPositionOnly);
    void Stop();                              // what flies finishes
    void LookLike(const SceneObject& prefab); // again, whatever colour and size it had when it last played
    void SetScale(float scale);
    void SetColors(Color color);                                     // of the parts that take a player's
    static void SetColorsOf(const SceneObject& effect, Color color); // also of those that levels place themselves
    void SetPlayerColor(const ServerPlayer& player);
    float GetDuration() const { return DurationOf(*object); }
    static float DurationOf(const SceneObject& effect); // seconds until all of it is over; −1: it has nothing to play
    bool IsLooping() const;

    void OnAfterFrame() override;

private:
    Ref<ParticleSystem> Main() const;

    std::vector<Ref<TrailRenderer>> m_PlayerColoredTrailRenderers;
    bool m_ColorStartColor = true, m_ColorColorOverLifeTime = true; // what SetColors changes

    Ref<Transform> m_FollowTransform;
    bool m_FollowPositionOnly = false;
    bool m_HasOwnLook = false;
    Vector3 m_FollowOffset{0};
    Quaternion m_FollowRotation;
    std::map<Ref<ParticleSystem>, Vector2> m_DefaultSizes; // at the start and the end of a particle's life

    CLASS(RididiParticleSystem, BRGameObject, m_PlayerColoredTrailRenderers, m_ColorStartColor, m_ColorColorOverLifeTime)
};
