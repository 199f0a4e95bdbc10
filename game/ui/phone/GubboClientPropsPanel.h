#pragma once
#include "engine/animation/Animator.h"
#include "engine/ui/Controls.h"
#include "game/characters/AvatarCustomizeProps.h"
#include "game/loc/Localizers.h"

// A button for one item of clothing, in the list for its slot (head, body or feet).
class GubboClientPropsButton : public BRGameObject {
public:
    enum class EClientPropsButtonState { Normal, Selected, New, Locked };
    EAvatarPropId CurrentPropId = EAvatarPropId::NONE;

    EClientPropsButtonState State() const { return m_CurrentState; }
    void SetState(EClientPropsButtonState state);
    void SetPropImage(Ref<Sprite> sprite);
    void SetPropPrefabImage(Ref<SceneObject> prefab);

private:
    Ref<Image> m_PropImage;
    Ref<SceneObject> m_SelectionFrame, m_NewItemIcon, m_LockedIcon, m_NotVisibleOverlay;
    Ref<Button> m_Button;

    EClientPropsButtonState m_CurrentState = EClientPropsButtonState::Normal;
    Ref<SceneObject> m_PropIconsObject; // icon made from a prefab instead of a sprite

    CLASS(GubboClientPropsButton, BRGameObject, m_PropImage, m_SelectionFrame, m_NewItemIcon, m_LockedIcon, m_NotVisibleOverlay, m_Button)
};

// The list of all headgear, all accessories or all footwear. The player wears one item of each list.
class GubboClientPropsPanel : public BRGameObject {
public:
    Delegate<const std::vector<int32_t>&> OnPropsSelected; // IDs of all items worn now

    void SetPanelVisible(bool visible) { object->SetActive(visible); }
    void ShowPanelWithProps(EAvatarPropType propType);
    void PropPressed(EAvatarPropId propId);
    void TintPlayerColoredElements();

private:
    void CreateAndAddPropButton(const AvatarProp& prop);
    void UpdateButtonState(GubboClientPropsButton& button) const;
    void UpdateAllButtons();

    std::vector<Ref<BriLocTextLocalizer>> m_HeaderTexts;
    Ref<SceneObject> m_PropButtonPrefab, m_ContentPanel;
    Ref<AvatarCustomizeProps> m_PropDefinitions;

    std::vector<int32_t> m_WornProps;

    CLASS(GubboClientPropsPanel, BRGameObject, m_HeaderTexts, m_PropButtonPrefab, m_ContentPanel, m_PropDefinitions)
};

// The items worn after putting on `added`, which replaces the item in the same slot.
std::vector<int32_t> WornWith(const AvatarCustomizeProps& props, const std::vector<int32_t>& worn, EAvatarPropId added);
