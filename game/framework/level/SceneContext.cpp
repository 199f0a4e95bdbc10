#include "SceneContext.h"
#include "game/camera/CameraControllers.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/session/FlowManager.h"
#include "game/ui/host/UIServerGeneric.h"
#include "game/ui/phone/UIClientGeneric.h"
#include "GameStateBase.h"

REGISTER(BaseSceneContext)
REGISTER(SceneContext)
REGISTER(ClientSceneContext)

Ref<UIClientGeneric> ClientSceneContext::ClientUI() { return Cached(m_UIClient); }

uint8_t BaseSceneContext::LevelId()
{
    if (m_LevelId == EnabledGames::UnknownGame)
        m_LevelId = EnabledGames::Instance()->GetMinigameIndex(LevelName());
    return m_LevelId;
}

Ref<GameRules> BaseSceneContext::GameRules()
{
    if (!m_GameRules)
        m_GameRules = EnabledGames::Instance()->GetMinigame(LevelName()).gameRules;
    return m_GameRules;
}

Shared<MinigameConfig> BaseSceneContext::Config()
{
    if (!m_Config && FlowManager::Instance())
        m_Config = FlowManager::Instance()->GetConfigForLoadedLevel(LevelName());
    return m_Config;
}

Ref<GameStateBase> SceneContext::GameState() { return Cached(m_GameState); }
Ref<ServerPlayerManager> SceneContext::PlayerManager() { return Cached(m_PlayerManager); }
Ref<UIServerGeneric> SceneContext::ServerUI() { return Cached(m_ServerUI); }
Ref<MinigameCameraBase> SceneContext::CameraController() { return Cached(m_CameraController); }
Ref<CameraEffectsController> SceneContext::CameraEffectsController() { return Cached(m_CameraEffectsController); }
