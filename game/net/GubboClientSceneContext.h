#pragma once
#include "game/framework/SceneContext.h"

class GubboClientManager;

// The root of everything that a phone shows.
class GubboClientSceneContext : public ClientSceneContext {
public:
    std::string LevelName() const override { return "Gubbo"; }
    uint8_t LevelId() override { return EnabledGames::UnknownGame; }
    Ref<GubboClientManager> ClientManager(); // also while it is hidden
    // missing: ServerSelect: also while it is hidden; GubboClientUI: SpecificClientUI(); both found on first use

private:
    Ref<GubboClientManager> m_ClientManager;

    CLASS(GubboClientSceneContext, ClientSceneContext)
};

struct IGubboClientSceneContextInjector {
    Ref<GubboClientSceneContext> gubboClientSceneContext;
};
