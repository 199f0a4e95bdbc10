#include "GubboClientPropsPanel.h"
#include "game/audio/AudioHelper.h"
#include "game/net/ClientPrefs.h"
#include "game/ui/shared/PlayerColored.h"

REGISTER(GubboClientPropsButton)
REGISTER(GubboClientPropsPanel)

static bool Contains(const std::vector<int32_t>& ids, EAvatarPropId id) { return Contains(ids, static_cast<int32_t>(id)); }

std::vector<int32_t> WornWith(const AvatarCustomizeProps& props, const std::vector<int32_t>& worn, EAvatarPropId added)
{
    const AvatarProp* prop = props.GetProp(added);
    std::vector<int32_t> now;
    std::copy_if(worn.begin(), worn.end(), std::back_inserter(now), [&](int32_t id) {
        const AvatarProp* other = props.GetProp(static_cast<EAvatarPropId>(id));
        return !other || !prop || other->Part != prop->Part;
    });
    now.push_back(static_cast<int32_t>(added));
    return now;
}

void GubboClientPropsButton::SetState(EClientPropsButtonState state)
{
    using State = EClientPropsButtonState;
    m_CurrentState = state;
    m_SelectionFrame->SetActive(state == State::Selected);
    m_NewItemIcon->SetActive(state == State::New);
    m_NotVisibleOverlay->SetActive(state == State::Locked);
    m_LockedIcon->SetActive(state == State::Locked);
    m_Button->interactable = state != State::Locked;
    const Ref<Animator> animator = object->Get<Animator>();
    if (animator && (state == State::Normal || state == State::Locked))
        animator->SetTrigger(state == State::Normal ? "Normal" : "Disabled");
}

void GubboClientPropsButton::SetPropImage(Ref<Sprite> sprite)
{
    if (m_PropIconsObject)
        Destroy(m_PropIconsObject);
    m_PropImage->picture = sprite;
    m_PropImage->SetEnabled(true);
}

void GubboClientPropsButton::SetPropPrefabImage(Ref<SceneObject> prefab)
{
    SetPropImage(nullptr);
    m_PropImage->SetEnabled(false);
    auto& place = static_cast<Rectangle&>(m_PropImage->transform());
    place.anchorMin = Vector2(.1f);
    place.anchorMax = Vector2(.9f);
    m_PropIconsObject = Instantiate(prefab, place);
}

void GubboClientPropsPanel::ShowPanelWithProps(EAvatarPropType propType)
{
    static constexpr const char* headers[] = {"GEN_HEADGEAR", "GEN_ACCESSORIES", "GEN_FOOTWEAR"};
    SetPanelVisible(true);
    m_WornProps = ClientPrefs::Instance().EquippedPropIds;
    for (const Ref<BriLocTextLocalizer>& header : m_HeaderTexts)
        header->SetText(headers[static_cast<size_t>(propType)]);
    for (SceneObject* old : m_ContentPanel->Children())
        Destroy(old);

    std::vector<AvatarProp> props = m_PropDefinitions->GetPropsByType(propType);
    const EAvatarPropId nothing = AvatarCustomizeProps::GetDefaultIdForType(propType);
    std::stable_partition(props.begin(), props.end(), [&](const AvatarProp& prop) { return prop.Id == nothing; });
    for (const AvatarProp& prop : props)
        CreateAndAddPropButton(prop);
    TintPlayerColoredElements();
}

void GubboClientPropsPanel::CreateAndAddPropButton(const AvatarProp& prop)
{
    const Ref<SceneObject> made = Instantiate(m_PropButtonPrefab, m_ContentPanel->transform());
    made->name = EnumName(prop.Id);
    const Ref<GubboClientPropsButton> button = made->Get<GubboClientPropsButton>();
    button->CurrentPropId = prop.Id;
    if (prop.ClientIconPrefab)
        button->SetPropPrefabImage(prop.ClientIconPrefab);
    else
        button->SetPropImage(prop.ClientIcon);
    UpdateButtonState(*button);
    made->Get<Button>()->onClick.Add([this, id = prop.Id] { PropPressed(id); });
}

void GubboClientPropsPanel::PropPressed(EAvatarPropId propId)
{
    std::erase(ClientPrefs::Instance().UntriedPropIds, static_cast<int32_t>(propId));
    if (Contains(m_WornProps, propId))
        return;
    m_WornProps = WornWith(*m_PropDefinitions, m_WornProps, propId);
    OnPropsSelected(m_WornProps);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CLIENT_ITEM_BUTTON);
    UpdateAllButtons();
}

void GubboClientPropsPanel::UpdateButtonState(GubboClientPropsButton& button) const
{
    using State = GubboClientPropsButton::EClientPropsButtonState;
    const ClientPrefs& prefs = ClientPrefs::Instance();
    const EAvatarPropId id = button.CurrentPropId;
    button.SetState(!Contains(prefs.UnlockedPropIds, id) || Contains(prefs.WrappedPropIds, id) ? State::Locked
                    : Contains(prefs.UntriedPropIds, id)                                       ? State::New
                    : Contains(prefs.EquippedPropIds, id)                                      ? State::Selected
                                                                                               : State::Normal);
}

void GubboClientPropsPanel::UpdateAllButtons()
{
    for (const Ref<GubboClientPropsButton>& button : m_ContentPanel->AllInChildren<GubboClientPropsButton>())
        UpdateButtonState(*button);
}

void GubboClientPropsPanel::TintPlayerColoredElements() { ApplyPlayerColors(PlayerData::LocalData(), *object, true); }
