#pragma once
#include "game/framework/level/SceneContext.h"
#include "game/framework/players/ServerPlayerManagerBase.h"

// Makes apes that run, fly or swing into each other bounce apart, so that no player gets lost in a pile. Players that are allowed to pass
// through others still do.
class PlayerBumps : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnPhysicsStep() override;

private:
    struct Bump {
        Ref<ServerPlayer> one, other;
        double until = 0; // game time; extended while they touch
    };
    void OnPlayersInitialized(const ServerPlayerManagerBase::PlayersInitializedEvent& event);
    void Watch(ServerPlayer& player);
    void OnTouch(const Contact& contact, Ref<SceneObject> sender);
    void PushApart(ServerPlayer& one, ServerPlayer& other) const;

    float m_Speed = 4;       // metres per second: the minimum speed at which they separate
    float m_Duration = .25f; // seconds of pushing after the last contact

    std::vector<Bump> m_Bumps;

    CLASS(PlayerBumps, BRGameObject, m_Speed, m_Duration)
};
