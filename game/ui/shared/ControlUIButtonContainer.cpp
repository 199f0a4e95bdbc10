#include "ControlUI.h"
#include "game/net/NetworkTypeHandler.h"
#include "game/session/TarvoxenSettings.h"

REGISTER(ControlUIButtonContainer)

void ControlUIButtonContainer::OnCreate()
{
    BRGameObject::OnCreate();
    if (!m_HideForE3 || !TarvoxenSettings::FlowConfig()->E3Mode) {
        const auto menu = object->InParents<ControlUI>(true);
        const Ref<ControlUIButton> button = MakeButton(*menu);
        button->Configure(m_ControlId, {m_TitleKey, m_TextKey, m_Icon, m_IconDisabled, m_Tint, m_ImageTint});
        if (NetworkTypeHandler::IsClient())
            button->transition = Transition::None; // phones need no highlight: players see what their finger presses
        button->SetControlInteractable(InteractableAtStart);
    }
    Destroy(object);
}

Ref<ControlUIButton> ControlUIButtonContainer::MakeButton(const ControlUI& menu) const
{
    const bool isBack = m_ButtonType == Type::Back;
    const Ref<SceneObject> original = isBack                                      ? menu.m_BackButtonPrefab
                                      : m_ButtonType == Type::Play                ? menu.m_PlayButtonPrefab
                                      : m_ButtonType == Type::NormalWithBreathing ? menu.m_BreathingButtonPrefab
                                                                                  : menu.m_ButtonPrefab;
    const Ref<SceneObject> made = Instantiate(original, transform().Parent());
    made->name = object->name;
    made->transform().SetSiblingIndex(transform().SiblingIndex());
    const auto& own = static_cast<const Rectangle&>(transform());
    auto& place = static_cast<Rectangle&>(made->transform());
    place.anchorMin = own.anchorMin;
    place.anchorMax = own.anchorMax;
    place.pivot = own.pivot;
    place.anchoredPosition = own.anchoredPosition;
    place.sizeDelta = own.sizeDelta;
    for (const Ref<Transform>& more : transform().Children())
        more->SetParent(made->transform(), false);
    if (const auto order = made->Get<PlaceInReadingOrder>())
        order->OnPlaced();

    const auto button = made->InChildren<ControlUIButton>(true);
    const auto flow = TarvoxenSettings::FlowConfig();
    const float usual = isBack ? flow->ControlButtonBackPressTime : flow->ControlButtonDefaultPressTime;
    button->PressTime = m_CustomPressTime > 0 ? m_CustomPressTime : usual;
    return button;
}
