#pragma once
#include "game/framework/level/SceneContext.h"
#include "game/framework/players/ServerPlayerManagerBase.h"

// Apes that run, fly or swing into each other bounce apart: nobody gets lost in a heap. Whoever may pass through others does.
class PlayerBumps : public BRGameObject, public ISceneContextInjector {
public:
    void OnCreate() override;
    void OnPhysicsStep() override;

private:
    struct Bump {
        Ref<ServerPlayer> one, other;
        double until = 0; // game time; while they touch it goes on
    };
    void OnPlayersInitialized(const ServerPlayerManagerBase::PlayersInitializedEvent& event);
    void Watch(ServerPlayer& player);
    void OnTouch(const Contact& contact, Ref<SceneObject> sender);
    void Part(ServerPlayer& one, ServerPlayer& other) const;

    float m_Speed = 4;       // metres a second at which they part, at least
    float m_Duration = .25f; // seconds after they last touched

    std::vector<Bump> m_Bumps;

    CLASS(PlayerBumps, BRGameObject, m_Speed, m_Duration)
};
