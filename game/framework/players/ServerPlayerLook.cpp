#include "engine/data/Resources.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarFactory.h"
#include "game/level/items/Items.h"
#include "ServerPlayer.h"

// What a player carries and wears, and how it moves.

// Items

bool ServerPlayer::HasTypeOfItem(ItemType itemType) const
{
    return std::any_of(m_CurrentItems.begin(), m_CurrentItems.end(),
                       [=](const Ref<AttachableItem>& item) { return item && item->itemType == itemType; });
}

bool ServerPlayer::IsHoldingItem() const { return HasAnyItem() || object->InChildren<AttachableItem>(); }

void ServerPlayer::AttachItem(Ref<AttachableItem> item)
{
    m_CurrentItems.push_back(item);
    if (ClientState && ItemTypeExtensions::IsCoconut(item->itemType))
        ClientState->IsOwningCoconut = true;
}

void ServerPlayer::RemoveItem(Ref<AttachableItem> item)
{
    if (ClientState && ItemTypeExtensions::IsCoconut(item->itemType))
        ClientState->IsOwningCoconut = false;
    std::erase(m_CurrentItems, item);
}

void ServerPlayer::RemoveAllItems()
{
    for (const Ref<AttachableItem>& item : std::vector(m_CurrentItems))
        if (item)
            item->DetachFromPlayer(true, true);
    m_CurrentItems.clear();
}

void ServerPlayer::ApplyCurrentItems(bool consume)
{
    for (ItemType type : std::vector(playerData->OwnItems()))
        if (type != ItemType::Undefined && !HasTypeOfItem(type))
            Instantiate(ItemFactory::Instance()->GetItemPrefab(type), transform())->Get<AttachableItem>()->AttachToPlayer(this, true);
    if (consume)
        playerData->ClearItems();
}

// Props

void ServerPlayer::SetProps(std::vector<EAvatarPropId> propIds)
{
    RemoveAllProps();
    playerData->SetProps(std::move(propIds));
    AttachAllProps();
}

void ServerPlayer::AttachAllProps()
{
    for (EAvatarPropId prop : std::vector(playerData->Props()))
        AttachProp(prop);
    if (AvatarView)
        AvatarView->EnableAllRenderers(AvatarView->RenderersEnabled()); // hides new props too if the ape is hidden
    else
        D::CoreWarning("Cannot attach props. Avatarview is null!");
}

void ServerPlayer::AttachProp(EAvatarPropId propId)
{
    if (IsNothing(propId))
        return;
    const Ref<AvatarPropContainer> prop = PlayerAvatarFactory::Instance()->InstantiateProp(propId);
    if (!prop)
        return D::CoreError("Can't attach null prop!!!!");
    m_CurrentProps.push_back(prop);
    prop->AttachToPlayer(*this, propId);
    ShowBonesUnder(propId, false);
}

void ServerPlayer::ShowBonesUnder(EAvatarPropId propId, bool show) const
{
    if (Puppet)
        PlayerAvatarFactory::Instance()->AvatarCustomizeProps().ChangeVisibilityOfBones(propId, Puppet->TargetAnimator()->transform(),
                                                                                        show);
}

void ServerPlayer::RemoveProp(Ref<AvatarPropContainer> container)
{
    if (!container)
        return D::CoreWarning("Removing null prop!");
    std::string names;
    for (const Ref<AvatarPropContainer>& prop : m_CurrentProps)
        if (prop)
            names += (names.empty() ? "" : ", ") + prop->object->name;
    D::CoreLog("RemoveProp - go: " + container->object->name + ", m_CurrentProps: " + names);
    ShowBonesUnder(container->PropId(), true);
    std::erase(m_CurrentProps, container);
    container->Detach(true);
}

void ServerPlayer::RemoveAllProps()
{
    for (const Ref<AvatarPropContainer>& prop : std::vector(m_CurrentProps))
        if (prop)
            RemoveProp(prop);
    m_CurrentProps.clear();
}

void ServerPlayer::SetPropVisibleByType(EAvatarPropType propType, bool visible)
{
    for (const Ref<AvatarPropContainer>& prop : m_CurrentProps)
        if (prop && prop->PropType == propType) {
            prop->SetVisible(visible);
            ShowBonesUnder(prop->PropId(), !visible); // a worn television replaces the head: show one of the two
        }
}

// Renderers

void ServerPlayer::RefreshRenderers() { m_Renderers = object->AllInChildren<Renderer>(true); }

void ServerPlayer::SetRenderersTurnedOn(bool on)
{
    m_RenderersTurnedOn = on;
    for (const Ref<Renderer>& renderer : m_Renderers)
        if (renderer)
            renderer->SetEnabled(on);
}

// Animation

void ServerPlayer::SetAnimationTrigger(const std::string& name)
{
    Puppet->TriggerAnimation(name);
    AnimationTriggeredEvent(name);
}
void ServerPlayer::ResetAnimationTrigger(const std::string& name) { Puppet->ResetAnimationTrigger(name); }
void ServerPlayer::SetAnimationParameter(const std::string& name, int value) { Puppet->SetAnimationParameter(name, value); }
void ServerPlayer::SetAnimationParameter(const std::string& name, float value) { Puppet->SetAnimationParameter(name, value); }
void ServerPlayer::SetAnimationParameter(const std::string& name, bool value) { Puppet->SetAnimationParameter(name, value); }
StateInfo ServerPlayer::GetCurrentAnimatorStateInfo(int layerIndex) const { return Puppet->TargetAnimator()->Current(layerIndex); }

void ServerPlayer::ShowIntro(int introId)
{
    ResetAllAnimationTriggers();
    SetAnimationTrigger(Format("Intro {0}", introId));
}

void ServerPlayer::PlayerHitByGhost(int32_t, Vector3 force)
{
    PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_BUSTED);
    if (force != Vector3(0))
        StartRoutine(Puppet->GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup::Spine, force, true, "Bouncy"));
}
