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

// Component on the root of every level. It tells the objects below it which level this is, and returns the level's main parts.
// Each minigame derives its own context from SceneContext, which returns the level's name and the parts as the minigame's own classes.
class BaseSceneContext : public BRGameObject {
public:
    virtual std::string LevelName() const { return "Missing Level Name!"; }
    virtual uint8_t LevelId(); // index in the catalogue of minigames; 255: not listed
    Ref<::GameRules> GameRules();
    Shared<MinigameConfig> Config(); // the settings with which the level was queued
    Ref<::LevelNetworking> LevelNetworking() { return Cached(m_LevelNetworking); }

protected:
    // Looks a part up on first use, because some parts do not exist yet while the scene is being created.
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

// The context of levels on the television.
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

// The context of the phones' scene.
class ClientSceneContext : public BaseSceneContext {
public:
    Ref<UIClientGeneric> ClientUI();

private:
    Ref<UIClientGeneric> m_UIClient;

    CLASS(ClientSceneContext, BaseSceneContext)
};

// Sets `context` to the nearest context of that class, on the object itself or on a parent. Components call it in OnCreate, right after the
// OnCreate of their base class: `Inject(sceneContext, *object)`.
template<class Context>
void Inject(Ref<Context>& context, const SceneObject& from)
{
    context = from.InParents<Context>(true);
    if (!context)
        D::CoreWarning("Missing " + std::string(Class::Of<Context>().name) + " in scene!");
}

// Base classes for components that use the context.
struct ISceneContextInjector {
    Ref<SceneContext> sceneContext;
};
struct IClientSceneContextInjector {
    Ref<ClientSceneContext> clientSceneContext;
};
