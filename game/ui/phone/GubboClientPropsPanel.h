#pragma once
#include "engine/animation/Animator.h"
#include "engine/ui/Controls.h"
#include "game/characters/AvatarCustomizeProps.h"
#include "game/loc/Localizers.h"

// One thing to wear, in the list of its place.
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
    Ref<SceneObject> m_PropIconsObject; // an icon built from objects

    CLASS(GubboClientPropsButton, BRGameObject, m_PropImage, m_SelectionFrame, m_NewItemIcon, m_LockedIcon, m_NotVisibleOverlay, m_Button)
};

// All hats, all bits and bobs, or all shoes: the player wears one of them.
class GubboClientPropsPanel : public BRGameObject {
public:
    Delegate<const std::vector<int32_t>&> OnPropsSelected; // everything that is worn now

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

// What is worn when this is put on too: it takes the place of what is worn there.
std::vector<int32_t> WornWith(const AvatarCustomizeProps& props, const std::vector<int32_t>& worn, EAvatarPropId added);
