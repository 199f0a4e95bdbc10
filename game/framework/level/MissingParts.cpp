// Reports what is missing in the scene, the player or the rules of a new game. Without these messages the game would only look odd, or fail
// somewhere else.
#include "engine/animation/Controller.h"
#include "engine/data/Yaml.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/ui/host/UIServerGeneric.h"
#include "GameStateBase.h"

static void Warn(const Object& about, const std::string& text)
{
    const Origin& from = about.origin;
    Log::Write(LogKind::Warning, (from.file ? Format("{0}:{1}: ", from.file, from.line) : "") + text, &about);
}

static void WarnMissing(const Object& owner, const std::string& missing, const char* therefore)
{
    Warn(owner, Format("{0} has no {1}: {2}", ClassName(owner), missing, therefore));
}

template<class Part>
static void Expect(Object& owner, const char* field, const char* otherwise)
{
    if (!FindField(owner, field).As<Ref<Part>>())
        WarnMissing(owner, field, otherwise);
}

// A misspelt tag has no effect, but a game may also define its own tags. So report only tags that nearly match a common one.
static void WarnAboutMisspeltTags(const SceneObject& level)
{
    static constexpr std::array<std::string_view, 10> known{"Player",       "PlayerTrigger",  "Objective",  "Ground",      "TurningWall",
                                                            "WobbleIgnore", "OneWayPlatform", "MainCamera", "IgnorePause", "Modifier"};
    for (const Ref<Transform>& part : level.AllInChildren<Transform>(true)) {
        const std::string& tag = part->object->tag;
        if (const std::string meant = Contains(known, tag) ? "" : DidYouMean(tag, known); !meant.empty())
            Warn(*part->object, Format("{0} has the tag '{1}', which nothing looks for{2}", part->object->name, tag, meant));
    }
}

void GameStateBase::WarnAboutMissingParts()
{
    WarnAboutMisspeltTags(*sceneContext->object);
    Expect<UIServerSettings>(*this, "m_ServerUISettings", "the television shows no scores, no timer and no results");
    const Ref<GameRules> rules = sceneContext->GameRules();
    if (rules->WinningConditions.empty())
        WarnMissing(*rules, "WinningConditions", "the level has no time limit");
    if (std::ranges::any_of(rules->WinningConditions,
                            [](const auto& one) { return one.TimeLimitForGame > 0 && one.TimeLimitForRound > 0; }))
        Warn(*rules, "Cannot have time limit on both rounds and whole game!!!");

    if (!m_PlayerManager)
        return WarnMissing(*sceneContext, "ServerPlayerManager below it", "the level has no players");
    Expect<SpawnManager>(*m_PlayerManager, "PlayerSpawnManager", "all players start at the origin");
    Expect<SceneObject>(*m_PlayerManager, "m_PlayerPrefab", "no players can be created");
    const Ref<SceneObject> prefab = FindField(*m_PlayerManager, "m_PlayerPrefab").As<Ref<SceneObject>>();
    if (const Ref<ServerPlayer> player = prefab ? prefab->Get<ServerPlayer>() : nullptr) {
        Expect<AnimatorController>(*player, "m_AnimationController", "the apes keep their default animations");
        Expect<Transform>(*player, "m_VisualParent", "the ape cannot be attached to the player");
    } else if (prefab)
        WarnMissing(*prefab, "ServerPlayer", "no players can be created");
}
