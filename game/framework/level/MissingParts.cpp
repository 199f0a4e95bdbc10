// Tells whoever writes a new game what its scene, its player or its rules have forgotten. Without a word it would only look odd, or fail
// somewhere else.
#include "engine/animation/Controller.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/ui/host/UIServerGeneric.h"
#include "GameStateBase.h"

static void Tell(const Object& owner, const std::string& missing, const char* therefore)
{
    const Origin& from = owner.origin;
    const std::string place = from.file ? Format("{0}:{1}: ", from.file, from.line) : "";
    Log::Write(LogKind::Warning, Format("{0}{1} has no {2}: {3}", place, ClassName(owner), missing, therefore), &owner);
}

template<class Part>
static void Expect(Object& owner, const char* field, const char* otherwise)
{
    if (!FindField(owner, field).As<Ref<Part>>())
        Tell(owner, field, otherwise);
}

void GameStateBase::TellWhatIsMissing()
{
    Expect<UIServerSettings>(*this, "m_ServerUISettings", "there are no scores, no clock and no results");
    if (const Ref<GameRules> rules = sceneContext->GameRules(); rules->WinningConditions.empty())
        Tell(*rules, "WinningConditions", "time never runs out");

    if (!m_PlayerManager)
        return Tell(*sceneContext, "ServerPlayerManager below it", "nobody plays");
    Expect<SpawnManager>(*m_PlayerManager, "PlayerSpawnManager", "players have no places to begin at");
    Expect<SceneObject>(*m_PlayerManager, "m_PlayerPrefab", "nobody plays");
    const Ref<SceneObject> prefab = FindField(*m_PlayerManager, "m_PlayerPrefab").As<Ref<SceneObject>>();
    if (const Ref<ServerPlayer> player = prefab ? prefab->Get<ServerPlayer>() : nullptr) {
        Expect<AnimatorController>(*player, "m_AnimationController", "apes have no poses of their own here");
        Expect<Transform>(*player, "m_VisualParent", "apes have no place to hang on");
    } else if (prefab)
        Tell(*prefab, "ServerPlayer", "nobody plays");
}
