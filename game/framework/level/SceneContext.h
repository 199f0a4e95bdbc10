#pragma once
#include "game/foundation/D.h"
#include "game/net/GubboNetworking.h"
#include "game/session/MinigameConfig.h"

class CameraEffectsController;
class GameRules;
class GameStateBase;
class MinigameCameraBase;
class ServerPlayerManager;
class UIServerGeneric;

// On the root of every level: tells what is below it which level this is and where its main parts are.
// Each minigame derives its own from SceneContext, with its level's name and its parts by their own classes.
class BaseSceneContext : public BRGameObject {
public:
    virtual std::string LevelName() const { return "Missing Level Name!"; }
    virtual uint8_t LevelId(); // its place in the catalogue; 255: it has none
    Ref<::GameRules> GameRules();
    Shared<MinigameConfig> Config(); // as it was queued
    Ref<::LevelNetworking> LevelNetworking() { return Cached(m_LevelNetworking); }

protected:
    // Found on first use: while a scene wakes, some of it is not there yet.
    template<class Part>
    Ref<Part> Cached(Ref<Part>& part) const
    {
        if (!part)
            part = object->InChildren<Part>();
        return part;
    }

private:
    uint8_t m_LevelId = EnabledGames::UnknownGame;
    Ref<::GameRules> m_GameRules;
    Shared<MinigameConfig> m_Config;
    Ref<::LevelNetworking> m_LevelNetworking;

    CLASS(BaseSceneContext, BRGameObject)
};

// Of the television's levels.
class SceneContext : public BaseSceneContext {
public:
    Ref<GameStateBase> GameState();
    Ref<ServerPlayerManager> PlayerManager();
    Ref<UIServerGeneric> ServerUI();
    Ref<MinigameCameraBase> CameraController();
    Ref<::CameraEffectsController> CameraEffectsController();

private:
    Ref<GameStateBase> m_GameState;
    Ref<ServerPlayerManager> m_PlayerManager;
    Ref<UIServerGeneric> m_ServerUI;
    Ref<MinigameCameraBase> m_CameraController;
    Ref<::CameraEffectsController> m_CameraEffectsController;

    CLASS(SceneContext, BaseSceneContext)
};

class UIClientGeneric;

// Of the phones' scene.
class ClientSceneContext : public BaseSceneContext {
public:
    Ref<UIClientGeneric> ClientUI();

private:
    Ref<UIClientGeneric> m_UIClient;

    CLASS(ClientSceneContext, BaseSceneContext)
};

// The nearest context of that class, on the object itself or above it. Called by components while they are created, right after their
// base's own creation: `Inject(sceneContext, *object)`.
template<class Context>
void Inject(Ref<Context>& context, const SceneObject& from)
{
    context = from.InParents<Context>(true);
    if (!context)
        D::CoreWarning("Missing " + std::string(Class::Of<Context>().name) + " in scene!");
}

// Bases of whatever asks the context.
struct ISceneContextInjector {
    Ref<SceneContext> sceneContext;
};
struct IClientSceneContextInjector {
    Ref<ClientSceneContext> clientSceneContext;
};
