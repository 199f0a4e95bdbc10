#include "GubboMainCustomizationPanel.h"
#include "game/audio/AudioHelper.h"
#include "game/debug/ShortcutController.h"
#include "game/foundation/Extensions.h"
#include "game/net/ClientPrefs.h"
#include "game/ui/shared/PlayerColored.h"

REGISTER(GubboMainCustomizationPanel, OnGiftUnwrap, BackToMainPanel, SetHeadPanelVisible, SetBodyPanelVisible, SetFootPanelVisible,
         SetPanelVisible)

void GubboMainCustomizationPanel::OnCreate()
{
    FocusableUI::OnCreate();
    m_PropsPanel->OnPropsSelected.Add([this](const std::vector<int32_t>& props) { OnPropsSelected(props); });
    std::vector<int32_t>& worn = ClientPrefs::Instance().EquippedPropIds;
    if (worn.size() <= 2) // an empty slot counts as a worn item, too
        for (EAvatarPropType slot : {EAvatarPropType::HEAD, EAvatarPropType::BODY, EAvatarPropType::FEET})
            if (const AvatarProp* prop = m_PropDefinitions->GetWornPropForSlot(slot, worn); !prop || prop->Id == EAvatarPropId::NONE)
                worn.push_back(static_cast<int32_t>(AvatarCustomizeProps::GetDefaultIdForType(slot)));
    m_AllItemsUnlocked = PlayerAvatarUnlocker::Instance()->AreAllItemsUnlocked();
}

void GubboMainCustomizationPanel::SetPanelVisible(bool visible)
{
    m_PropsPanel->SetPanelVisible(false);
    object->SetActive(visible);
    BringToFront(object);
    UpdateState();
    PushVisible(visible);
}

void GubboMainCustomizationPanel::UpdateState()
{
    m_MoveToCategoryRoutine.Stop(); // it would remove the next present unopened
    const bool hasGift = !ClientPrefs::Instance().WrappedPropIds.empty();
    m_GiftVisuals->SetActive(hasGift);
    m_OpenGiftButton->SetActive(hasGift);
    m_NoGiftVisuals->SetActive(!hasGift && !m_AllItemsUnlocked);
    m_GiftOpened = false;
    m_GiftId = EAvatarPropId::NONE;
    if (hasGift)
        ShowGift();
    else if (m_AllItemsUnlocked) {
        for (const Ref<SceneObject>& part : m_DisableOnAllUnlocked)
            part->SetActive(false);
        m_UnlockObject->SetActive(true);
    }
    UpdateIcons();
}

void GubboMainCustomizationPanel::OnPresentReceived()
{
    if (object->IsActive() && m_GiftId == EAvatarPropId::NONE) // the panel currently says that there is no present
        UpdateState();
}

// Shows the newest present first. Its content appears when it is opened.
void GubboMainCustomizationPanel::ShowGift()
{
    m_GiftId = static_cast<EAvatarPropId>(ClientPrefs::Instance().WrappedPropIds.back());
    const AvatarProp* prop = m_PropDefinitions->GetProp(m_GiftId);
    m_GiftItemIcon->picture = prop ? prop->ClientIcon : nullptr;
    if (prop && !prop->ClientIcon && prop->ClientIconPrefab) {
        for (SceneObject* old : m_GiftItemIconHolder->Children())
            Destroy(old);
        Instantiate(prop->ClientIconPrefab, m_GiftItemIconHolder->transform())->transform().SetLocalScale(Vector3(1));
    }
    m_GiftItemIconHolder->SetActive(false);
    m_GiftItemIcon->object->SetActive(false);
    m_OpenGiftText->SetText("CLIENT_GIFT_OPEN");
    m_GiftAnimator->SetTrigger("Enter");
}

void GubboMainCustomizationPanel::OnGiftUnwrap()
{
    ClientPrefs& prefs = ClientPrefs::Instance();
    const auto id = static_cast<int32_t>(m_GiftId);
    constexpr double growsOut = .5; // seconds; a second tap within this time is still meant for the box
    if (m_GiftId == EAvatarPropId::NONE || (m_GiftOpened && Time::real < m_OpenedAt + growsOut))
        return;
    if (!m_GiftOpened) {
        m_OpenedAt = Time::real;
        (m_GiftItemIcon->picture ? m_GiftItemIcon->object : m_GiftItemIconHolder)->SetActive(true);
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_PRIZE);
        m_GiftAnimator->SetTrigger("Open");
        m_OpenGiftText->SetText("CLIENT_GIFT_TAKE");
        m_GiftOpened = true;
        std::erase(prefs.WrappedPropIds, id);
        prefs.UntriedPropIds.push_back(id);
        prefs.Save();
        OnItemUnWrapped(m_GiftId);
        const AvatarProp* prop = m_PropDefinitions->GetProp(m_GiftId);
        m_MoveToCategoryRoutine = StartRoutine(MoveToCategoryCR(prop ? prop->Part : EAvatarPropType::HEAD));
        return;
    }
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_ITEM_BUTTON);
    m_GiftAnimator->SetTrigger("Take");
    std::erase(prefs.UntriedPropIds, id);
    SwitchProp(m_GiftId);
    UpdateState();
}

// If the player does not put the item on, show which category it moves to.
Routine GubboMainCustomizationPanel::MoveToCategoryCR(EAvatarPropType slot)
{
    co_await Seconds(2);
    m_GiftAnimator->SetTrigger("MoveToCat" + std::to_string(static_cast<int>(slot) + 1));
    co_await Seconds(1.6f);
    UpdateState();
}

void GubboMainCustomizationPanel::SwitchProp(EAvatarPropId propId)
{
    std::vector<int32_t>& worn = ClientPrefs::Instance().EquippedPropIds;
    if (std::erase(worn, static_cast<int32_t>(propId)) > 0)
        OnPropsSelected(std::vector(worn));
    else
        OnPropsSelected(WornWith(*m_PropDefinitions, worn, propId));
}

// The three slots

void GubboMainCustomizationPanel::UpdateIcons()
{
    UpdateSlot(EAvatarPropType::HEAD, *m_HeadButton);
    UpdateSlot(EAvatarPropType::BODY, *m_AccessoryButton);
    UpdateSlot(EAvatarPropType::FEET, *m_FeetButton);
    TintPlayerColoredElements();
}

void GubboMainCustomizationPanel::UpdateSlot(EAvatarPropType slot, ClientCustomizationButton& button) const
{
    const AvatarProp* worn = m_PropDefinitions->GetWornPropForSlot(slot, ClientPrefs::Instance().EquippedPropIds);
    if (worn && worn->ClientIconPrefab)
        button.SetPropPrefabImage(worn->ClientIconPrefab);
    else
        button.SetPropImage(worn && worn->ClientIcon ? worn->ClientIcon : m_NoPropIcon);
    button.SetUnopenedGiftCount(GetUntriedItemsForSlot(slot));
}

int GubboMainCustomizationPanel::GetUntriedItemsForSlot(EAvatarPropType slot) const
{
    const std::vector<int32_t>& untried = ClientPrefs::Instance().UntriedPropIds;
    const std::vector<AvatarProp> props = m_PropDefinitions->GetPropsByType(slot);
    return std::count_if(props.begin(), props.end(),
                         [&](const AvatarProp& prop) { return Contains(untried, static_cast<int32_t>(prop.Id)); });
}

void GubboMainCustomizationPanel::TintPlayerColoredElements() { ApplyPlayerColors(PlayerData::LocalData(), *object, true); }

void GubboMainCustomizationPanel::ShowSlot(EAvatarPropType slot)
{
    HideMainPanel();
    m_PropsPanel->ShowPanelWithProps(slot);
}

void GubboMainCustomizationPanel::HideMainPanel()
{
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BUTTON_PRESS);
    m_MainPanelAnimator->SetTrigger("Hide");
}

void GubboMainCustomizationPanel::BackToMainPanel()
{
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BUTTON_PRESS);
    UpdateState();
    m_PropsPanel->SetPanelVisible(false);
    m_MainPanelAnimator->SetTrigger("Show");
}

bool GubboMainCustomizationPanel::ListenToKeysUpdate()
{
    if (!ShortcutController::IsKeyPressedWithoutModifiers(Key::Escape))
        return false;
    if (m_PropsPanel->IsActiveAndEnabled())
        BackToMainPanel();
    else {
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_SETINGS_BUTTON);
        SetPanelVisible(false);
    }
    return false;
}
