#include "LevelSettings.h"
#include "engine/physics/Physics.h"
#include "game/camera/CameraControllers.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "GameRules.h"

REGISTER(LevelSettings)
REGISTER(LevelSelector)

// Applies or reverts an override. All later levels share the rules, and the rules cache the points per star, so update those too.
static void Change(Ref<FieldOverrider> overrider, const Ref<SceneContext>& context, void (FieldOverrider::*change)())
{
    if (!overrider)
        return;
    (*overrider.*change)();
    context->GameRules()->PointsPerStarsClass.Init();
}

static void Restore(std::optional<Vector3>& gravity)
{
    if (gravity)
        Physics::gravity = *std::exchange(gravity, {});
}

void LevelSettings::OnCreate()
{
    Inject(sceneContext, *object);
    m_originalGravity = std::exchange(Physics::gravity, Gravity);
    Change(RulesOverrider, sceneContext, &FieldOverrider::ApplyOverride);
    if (const auto players = sceneContext->PlayerManager(); players && players->PlayerCount() == 0)
        players->OnPlayerAdded.Add({this, &LevelSettings::OnPlayerAdded});
}

void LevelSettings::OnPlayerAdded(Ref<ServerPlayer> player)
{
    if (PhysicsMaterial)
        player->Puppet->SetPhysicMaterial(PhysicsMaterial);
}

void LevelSettings::OnDestroy()
{
    Restore(m_originalGravity);
    Change(std::exchange(RulesOverrider, {}), sceneContext, &FieldOverrider::Restore);
    BRGameObject::OnDestroy();
}

// Layouts

void LevelSelector::OnCreate()
{
    Inject(sceneContext, *object);
    if (!IsEnabled())
        return;
    const std::vector<Ref<Transform>> layouts = transform().Children();
    for (const Ref<Transform>& layout : layouts)
        layout->object->SetActive(false);
    const Ref<SceneObject> chosen = ChooseLayout(layouts);
    if (!chosen)
        return D::GameError("The LevelSelector on '" + object->name + "' has no layouts: add them as child objects");
    chosen->SetActive(true);
    m_originalGravity = Physics::gravity;
    const auto settings = std::find_if(m_LevelSpecificSettings.begin(), m_LevelSpecificSettings.end(),
                                       [&](const LevelSpecificSetting& one) { return one.Level == chosen; });
    if (settings != m_LevelSpecificSettings.end())
        Apply(*settings);
}

Ref<SceneObject> LevelSelector::ChooseLayout(const std::vector<Ref<Transform>>& layouts) const
{
    if (m_staticLevel || layouts.empty())
        return m_staticLevel;
    const Shared<MinigameConfig> config = sceneContext->Config();
    const std::string key = config->LevelName + "_" + std::string(EnumValue(config->Theme).Name());
    int& last = LastLevelIndexByScene.try_emplace(key, -1).first->second;
    const int count = static_cast<int>(layouts.size());
    if (!m_RandomSelection || count == 1 || last < 0)
        last = m_RandomSelection ? Random::game.Range(0, count) : (last + 1) % count;
    else
        last = (last + Random::game.Range(1, count)) % count; // any except the previous one
    return layouts.at(last)->object;
}

void LevelSelector::Apply(const LevelSpecificSetting& settings)
{
    m_Camera = settings.Camera;
    if (m_Camera)
        BREvents::AddListener(this, &LevelSelector::OnStartGame);
    Physics::gravity = {0, settings.Gravity, 0};
    if (const auto players = sceneContext->PlayerManager(); players && settings.PhysicsMaterial) {
        const auto give = [material = settings.PhysicsMaterial](Ref<ServerPlayer> player) { player->Puppet->SetPhysicMaterial(material); };
        for (const Ref<ServerPlayer>& player : players->Players())
            give(player);
        players->OnPlayerAdded.Add(give); // most levels create their players later
    }
    m_ActiveOverrider = settings.RulesOverrider;
    Change(m_ActiveOverrider, sceneContext, &FieldOverrider::ApplyOverride);
}

// Replaces the level's usual camera with the layout's. Waits one frame, because the usual camera is loaded in the first frame.
Routine LevelSelector::ShowOwnViewCR()
{
    co_await NextFrame();
    if (const auto camera = sceneContext->CameraController())
        camera->LoadModule(m_Camera);
}

void LevelSelector::OnDestroy()
{
    Restore(m_originalGravity);
    Change(std::exchange(m_ActiveOverrider, {}), sceneContext, &FieldOverrider::Restore);
    BRGameObject::OnDestroy();
}
