#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/foundation/BRMonoBehaviour.h"

class ServerPlayer;

// A particle effect that can follow an object and take a player's colour. Its particle systems are in its children, the main one first.
class RididiParticleSystem : public BRGameObject {
public:
    static constexpr int order = CamerasAreInPlace;

    void Play(); // restarts it at its current position
    void Play(Vector3 position, Vector3 normal, Ref<Transform> followTransform, bool followPositionOnly);
    void Stop();                              // flying particles finish
    void LookLike(const SceneObject& prefab); // undoes changes of colour and size from its last use
    void SetScale(float scale);
    void SetColors(Color color);                                     // only of the parts that take a player's colour
    static void SetColorsOf(const SceneObject& effect, Color color); // like SetColors, for effects that are part of a level or template
    void SetPlayerColor(const ServerPlayer& player);
    float GetDuration() const { return DurationOf(*object); }
    static float DurationOf(const SceneObject& effect); // seconds until all its particles are gone; −1: it has no particle systems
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
