#pragma once
#include "game/ui/shared/WindowFocusManager.h"
#include "GubboClientPropsPanel.h"
#include "GubboClientTopBar.h"

// The wardrobe: what the player's ape wears, and presents to unwrap.
class GubboMainCustomizationPanel : public FocusableUI {
public:
    Delegate<const std::vector<int32_t>&> OnPropsSelected; // IDs of all items worn now
    Delegate<EAvatarPropId> OnItemUnWrapped;

    void SetPanelVisible(bool visible);
    void SetAllItemsUnlocked() { m_AllItemsUnlocked = true; }
    void OnPresentReceived();
    void OnGiftUnwrap(); // the first press opens the present, the second puts the item on
    void SwitchProp(EAvatarPropId propId);

    void BackToMainPanel();
    void SetHeadPanelVisible() { ShowSlot(EAvatarPropType::HEAD); }
    void SetBodyPanelVisible() { ShowSlot(EAvatarPropType::BODY); }
    void SetFootPanelVisible() { ShowSlot(EAvatarPropType::FEET); }

    bool ListenToKeysUpdate() override;
    void OnCreate() override;

private:
    void ShowSlot(EAvatarPropType slot);
    void HideMainPanel();
    void UpdateState();
    void ShowGift();
    void UpdateIcons();
    void UpdateSlot(EAvatarPropType slot, ClientCustomizationButton& button) const;
    int GetUntriedItemsForSlot(EAvatarPropType slot) const;
    void TintPlayerColoredElements();
    Routine MoveToCategoryCR(EAvatarPropType slot);

    Ref<AvatarCustomizeProps> m_PropDefinitions;
    Ref<GubboClientPropsPanel> m_PropsPanel;
    Ref<ClientCustomizationButton> m_HeadButton, m_AccessoryButton, m_FeetButton;
    Ref<Animator> m_MainPanelAnimator;
    Ref<Sprite> m_NoPropIcon;
    Ref<SceneObject> m_GiftVisuals, m_NoGiftVisuals;
    Ref<Animator> m_GiftAnimator;
    Ref<Image> m_GiftItemIcon;
    Ref<SceneObject> m_GiftItemIconHolder; // parent of icons made from prefabs
    Ref<SceneObject> m_OpenGiftButton;
    Ref<BriLocTextLocalizer> m_OpenGiftText;
    std::vector<Ref<SceneObject>> m_DisableOnAllUnlocked;
    Ref<SceneObject> m_UnlockObject; // shown when everything is unlocked

    bool m_GiftOpened = false, m_AllItemsUnlocked = false;
    double m_OpenedAt = 0;
    EAvatarPropId m_GiftId = EAvatarPropId::NONE;
    RoutineHandle m_MoveToCategoryRoutine;

    CLASS(GubboMainCustomizationPanel, FocusableUI, m_PropDefinitions, m_PropsPanel, m_HeadButton, m_AccessoryButton, m_FeetButton,
          m_MainPanelAnimator, m_NoPropIcon, m_GiftVisuals, m_NoGiftVisuals, m_GiftAnimator, m_GiftItemIcon, m_GiftItemIconHolder,
          m_OpenGiftButton, m_OpenGiftText, m_DisableOnAllUnlocked, m_UnlockObject)
};
