#include "ScrollerTower.h"
#include "engine/animation/Tween.h"
#include "engine/data/Resources.h"
#include "game/camera/AreaBelowScores.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/hazards/GenericTuvrekGhost.h"
#include "game/level/hazards/TeleportDoors.h"
#include "ScrollerDanger.h"
#include "ScrollerPlayer.h"

REGISTER(ScrollerModuleSpawner)
REGISTER(ScrollerBackdrop)
REGISTER(ScrollerRevealer)
REGISTER(ScrollerMessage)
REGISTER(ScrollerInstantiateGameObjects)
REGISTER(ScrollerStunningPlatform)
REGISTER(ScrollerShiftingItem)
REGISTER(RunJumpBongoExtraForce)

// The tower

constexpr int MostModules = 10;

void ScrollerModuleSpawner::OnFirstFrame() { SpawnModule(m_StartModulePrefab); }

void ScrollerModuleSpawner::OnFrame()
{
    if (m_FinalModuleSpawned)
        return;
    const float view = ScrollerSceneContext->View().y;
    SpawnNewModules(view + ScrollerSceneContext->ScrollerRules()->CameraOffset);
    ClearOldModules();
}

void ScrollerModuleSpawner::SpawnModule(Ref<SceneObject> module)
{
    m_ModuleInstances.push_back(Instantiate(module, Up * m_NextSpawnPosY, Quaternion(1, 0, 0, 0), transform()));
    ++m_TotalAmountModules;
    m_NextSpawnPosY += ScrollerSceneContext->ScrollerRules()->ModuleHeight;
}

bool ScrollerModuleSpawner::IsTimeForFinal() const
{
    const int left = ScrollerSceneContext->GameState()->GameTimeLeft();
    return (left > 0 && left < ScrollerSceneContext->ScrollerRules()->SecondsLeftForFinal) || m_TotalAmountModules == MostModules - 1;
}

void ScrollerModuleSpawner::SpawnNewModules(float height)
{
    if (height <= m_NextSpawnPosY)
        return;
    if (IsTimeForFinal())
        return SpawnFinalModule();
    if (m_MainModules.empty()) {
        m_MainModules = m_MainModulePrefabs;
        Shuffle(m_MainModules);
    }
    SpawnModule(PopLast(m_MainModules));
}

void ScrollerModuleSpawner::SpawnFinalModule()
{
    m_FinalModuleSpawned = true;
    ScrollerSceneContext->SpecificCameraController()->finishPos = m_NextSpawnPosY;
    SpawnModule(RandomOf(m_FinalModulePrefab));
}

void ScrollerModuleSpawner::ClearOldModules()
{
    const float deepest = m_NextSpawnPosY - ScrollerSceneContext->ScrollerRules()->DestroyModuleOffsetY;
    if (!m_ModuleInstances.empty() && m_ModuleInstances.front()->transform().Position().y < deepest)
        Destroy(PopFirst(m_ModuleInstances));
}

void ScrollerBackdrop::OnAfterFrame()
{
    constexpr float from = 8;     // metres: the backdrop doesn't move while the view is lower
    constexpr float share = .93f; // share of the view's movement
    const float view = ScrollerSceneContext->View().y;
    transform().SetPosition(Up * std::max(0.f, view - from) * share);
}

// Objects in the tower

void ScrollerRevealer::OnCreate()
{
    InLevel::OnCreate();
    for (const Ref<SceneObject>& thing : m_Objects)
        thing->SetActive(false);
}

void ScrollerRevealer::Add(Ref<SceneObject> thing)
{
    thing->SetActive(false);
    m_Objects.push_back(thing);
}

void ScrollerRevealer::OnFrame()
{
    constexpr float growsFor = .35f; // seconds
    std::erase_if(m_Objects, [this](const Ref<SceneObject>& thing) {
        if (!thing)
            return true;
        Transform& place = thing->transform();
        const Vector3 size = place.LocalScale();
        if (!AreaBelowScores::Contains(place.Position() + Up * (m_Above * size.y)))
            return false;
        thing->SetActive(true);
        place.SetLocalScale(size * m_StartScale);
        ScaleTo(place, size, growsFor).SetEase(Ease::Back).SetClock(Clock::Game);
        m_Shown.push_back(thing);
        return true;
    });
    const float surface = ScrollerSceneContext->DangerManager()->Surface();
    std::erase_if(m_Shown, [this, surface](const Ref<SceneObject>& thing) {
        if (!thing || thing->transform().Position().y + m_Above > surface)
            return !thing;
        thing->SetActive(false);
        return true;
    });
}

void ScrollerMessage::OnFirstFrame()
{
    if (const auto interface = ScrollerSceneContext->ServerUI())
        interface->ShowFloatingAnnouncement(
            transform(), {.type = FloatingAnnouncementType::JustTextBig, .color = m_Color, .text = m_Text, .addUIFollower = false});
}

void ScrollerInstantiateGameObjects::OnCreate()
{
    InLevel::OnCreate();
    if (m_SpawnToChildren)
        for (const Ref<Transform>& child : GetChildren(transform()))
            m_SpawnPoints.push_back(child->object);
    const Ref<SceneObject> prefab = ScrollerSceneContext->GetInstGameObject(m_Item, transform().Position().y);
    if (!prefab || m_SpawnPoints.empty())
        return;
    for (const Ref<SceneObject>& point : m_SpawnPoints) {
        Transform& place = point->transform();
        m_InstantiatedObjects.push_back(Instantiate(prefab, place.Position(), place.Rotation(), m_SpawnUnderRoot ? transform() : place));
        if (m_Item == EInstGameObject::GHOST)
            ConfigureGhost(*m_InstantiatedObjects.back());
    }
    if (m_Item == EInstGameObject::TELEPORT)
        return SetUpTeleportDoors(); // never hidden, because players arrive at a door that is still out of view
    for (const Ref<SceneObject>& thing : m_InstantiatedObjects)
        object->GetOrAdd<ScrollerRevealer>()->Add(thing);
}

// The flood swallows bananas and drums whole as soon as nobody can stand there any more. Half sunk, they would look as if players could
// still reach them.
void ScrollerInstantiateGameObjects::OnFrame()
{
    constexpr float deep = .4f, sinksFor = .25f; // metres, seconds
    const bool stands = m_Item == EInstGameObject::SPRINGBOARDS;
    if (!stands && m_Item != EInstGameObject::BANANA && m_Item != EInstGameObject::MEGABANANA)
        return;
    const float lowest = ScrollerSceneContext->DangerManager()->Surface() + (stands ? -deep : deep);
    std::erase_if(m_InstantiatedObjects, [lowest](const Ref<SceneObject>& thing) {
        if (!thing || thing->transform().Position().y > lowest)
            return !thing;
        ScaleTo(thing->transform(), .1f, sinksFor).SetClock(Clock::Game);
        Destroy(*thing, sinksFor);
        return true;
    });
}

void ScrollerInstantiateGameObjects::ConfigureGhost(SceneObject& ghost) const
{
    const Ref<GenericTuvrekGhost> haunts = ghost.InChildren<GenericTuvrekGhost>();
    haunts->m_ColliderScale = .5f;
    haunts->ConfigureGhost(GenericTuvrekGhost::GhostMode::BouncyTrigger, LayerMask::Of({"OnlyGamePlayerCollision"}));
}

void ScrollerInstantiateGameObjects::SetUpTeleportDoors() const
{
    for (const Ref<SceneObject>& instance : m_InstantiatedObjects)
        if (const Ref<TeleportDoorSetup> door = instance->InChildren<TeleportDoorSetup>()) {
            instance->transform().SetLocalScale(m_SpawnPoints.front()->transform().LocalScale());
            door->SetExtraShootForce({1, 2});
            door->SetLeftHandDoor(instance->transform().Forward().x < 0);
        }
    for (const Ref<Collider>& way : m_InstantiatedObjects.back()->AllInChildren<Collider>()) // the upper door is only an exit
        Destroy(way);
}

void ScrollerStunningPlatform::OnContactStart(const Contact& contact)
{
    if (contact.impulse.y >= 0 || !contact.object->InParents<HoldJumpPlayer>())
        return;
    object->SetActive(false);
    const Vector3 middle = transform().Position();
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_OMNI_SINGLE_BREAKABLEPLATFORMDESTROY,
                                       middle + 2.f * ParticleHelper::ToCamera(middle) - Up, -Up);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_STONE_BREAK);
}

void ScrollerShiftingItem::OnCreate()
{
    BRGameObject::OnCreate();
    for (const Ref<SceneObject>& prefab : m_ItemsPrefab) {
        Item item{.object = Instantiate(prefab, transform().Position(), transform().Rotation(), transform())};
        for (const Ref<Transform>& part : GetChildren(item.object->transform()))
            if (part->object->tag == "Objective") {
                item.shakes = part;
                item.place = part->LocalPosition();
            }
        item.isShelf = prefab->tag == "OneWayPlatform";
        if (item.isShelf) {
            item.object->transform().SetLocalScale({m_PlatformSize, 1, 1});
            item.object->transform().SetLocalPosition({-m_PlatformSize / 2, 0, 0});
        }
        item.object->SetActive(false);
        m_Items.push_back(item);
    }
}

void ScrollerShiftingItem::OnFirstFrame()
{
    if (!m_Items.empty())
        Show(0);
    SetEnabled(std::ranges::any_of(m_Items, [](const Item& item) { return bool(item.shakes); }));
}

void ScrollerShiftingItem::Show(size_t item)
{
    m_Items[m_ActiveItem].object->SetActive(false);
    m_ActiveItem = item;
    m_Items[item].object->SetActive(true);
    m_TimeLeft = item < m_DurationPerDifferentItem.size() ? m_DurationPerDifferentItem[item] : m_DurationPerItem;
}

void ScrollerShiftingItem::OnPhysicsStep()
{
    constexpr float shakesFor = .5f, asFarAs = .045f; // seconds, metres
    m_TimeLeft -= Time::delta;
    const Ref<Transform> shakes = m_Items[m_ActiveItem].shakes;
    if (m_TimeLeft < 0) {
        if (shakes)
            shakes->SetLocalPosition(m_Items[m_ActiveItem].place);
        m_RattleSound = {};
        ChangeItem();
    } else if (m_TimeLeft < shakesFor && shakes) {
        shakes->SetLocalPosition(m_Items[m_ActiveItem].place + Vector3(Vector2(Random::game.InSphere()) * asFarAs, 0));
        if (m_Items[m_ActiveItem].isShelf && !m_RattleSound)
            m_RattleSound = AudioHelper::PlayAudio(AudioList::Sounds::SCROLLER_PLATFORM_RATTLE);
    }
}

void ScrollerShiftingItem::ChangeItem()
{
    const Vector3 middle = transform().Position();
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_OMNI_SINGLE_BALLCHANGE, middle + ParticleHelper::ToCamera(middle),
                                       -Up);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BALL_POP);
    Show((m_ActiveItem + 1) % m_Items.size());
}

// A drum

// Landing has already stopped the runner, so there is no speed to reflect. The drum throws it with a force of its own.
void RunJumpBongoExtraForce::GiveForce(Vector3 force, ServerPlayer& player, Vector3 hitPoint)
{
    if (player.IsInState(ServerPlayer::EState::RESULT)) // the throw would make the player play on
        return;
    GlowingBouncingBongo::GiveForce(force, player, hitPoint);
    player.ChangeState(HoldJumpPlayer::DOUBLE_JUMP);
    player.MovableRoot()->AddForce(transform().Up() * (RandomValue(m_ExtraForceSpan) * GetPositionForceFactor()), ForceMode::Impulse);
}
