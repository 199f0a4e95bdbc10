#pragma once
#include "game/framework/level/SceneContext.h"

class GubboClientManager;
class GubboClientUI;
class ServerSelect;

// The root of everything that a phone shows.
class GubboClientSceneContext : public ClientSceneContext {
public:
    std::string LevelName() const override { return "Gubbo"; }
    uint8_t LevelId() override { return EnabledGames::UnknownGame; }
    Ref<GubboClientManager> ClientManager(); // even if its object is inactive
    Ref<::ServerSelect> ServerSelect();      // even if its object is inactive
    Ref<GubboClientUI> SpecificClientUI();

private:
    Ref<::ServerSelect> m_ServerSelect;
    Ref<GubboClientUI> m_SpecificClientUI;
    Ref<GubboClientManager> m_ClientManager;

    CLASS(GubboClientSceneContext, ClientSceneContext)
};

struct IGubboClientSceneContextInjector {
    Ref<GubboClientSceneContext> gubboClientSceneContext;
};
