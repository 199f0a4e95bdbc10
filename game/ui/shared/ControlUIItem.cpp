#include "ControlUIItem.h"
#include "ControlUI.h"
#include "engine/ui/Canvas.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/D.h"

REGISTER(ControlUIItem)
REGISTER(ControlUIButton)
REGISTER(ControlUISlider)

void ControlUIItem::EndHolds()
{
    if (m_ControlUI)
        m_ControlUI->EndHoldsOn(*this);
}

void ControlUIItem::SetItemId(const std::string& itemId)
{
    if (itemId == m_ItemId)
        return;
    EndHolds();
    m_ItemId = itemId;
}

void ControlUIItem::SetControlInteractable(bool interactable)
{
    if (!interactable)
        EndHolds();
    m_ControlInteractable = interactable;
    AdjustInteractivity(interactable);
}

// Button

void ControlUIButton::Configure(const std::string& itemId, const Face& face)
{
    SetItemId(itemId);
    m_Title->SetText(face.titleKey);
    m_Title->TMPText()->color = face.textTint;
    if (m_Text)
        m_Text->SetText(face.textKey);
    if (m_Icon)
        m_Icon->picture = face.icon;
    m_NormalSprite = face.icon;
    m_DisabledSprite = face.disabledIcon;
    Tint(face.imageTint);
    if (const auto menu = object->InParents<ControlUI>(true))
        menu->AddItem(this);
}

void ControlUIButton::Tint(Color color)
{
    for (const Ref<Image>& image : m_TintableImagesList)
        image->color = color;
}

void ControlUIButton::AdjustInteractivity(bool isUsable)
{
    interactable = isUsable;
    if (m_DisabledSprite)
        m_Icon->picture = isUsable ? m_NormalSprite : m_DisabledSprite;
    if (const auto group = object->Get<WidgetGroup>())
        group->alpha = isUsable ? 1 : .4f;
}

void ControlUIButton::OnPointerDown(PointerEvent&)
{
    if (m_ControlInteractable)
        OnButtonDown(m_ItemId, IsInstant);
}
void ControlUIButton::OnPointerUp(PointerEvent&)
{
    if (m_ControlInteractable)
        OnButtonUp(m_ItemId);
}
void ControlUIButton::OnSelect(ControlEvent&) { AudioHelper::PlayControl(AudioList::Sounds::GEN_PLAYER_READY_SERVER); }

// Frames

void ControlUIButton::SetPlayers(const std::vector<PlayerInfo>& players, bool forceRebuild)
{
    if (!m_PlayerProgressFrameTemplate)
        return;
    m_PlayerProgressFrameTemplate->object->SetActive(false);
    std::map<std::string, Ref<Image>> frames;
    for (const PlayerInfo& player : players) {
        const auto known = m_PlayerProgressFrames.find(player.Guid);
        const bool keeps = known != m_PlayerProgressFrames.end() && !forceRebuild;
        frames[player.Guid] = keeps ? known->second : MakeFrame(player);
    }
    for (const auto& [guid, frame] : std::exchange(m_PlayerProgressFrames, frames))
        if (const auto kept = frames.find(guid); kept == frames.end() || kept->second != frame)
            Destroy(frame->object);
}

Ref<Image> ControlUIButton::MakeFrame(const PlayerInfo& player)
{
    Transform& original = m_PlayerProgressFrameTemplate->transform();
    const Ref<SceneObject> frame = Instantiate(original.object, original.Parent());
    frame->transform().SetSiblingIndex(original.SiblingIndex() + 1); // behind the icon
    for (const auto& colored : frame->AllInChildren<PlayerColoredImage>(true))
        colored->SetPlayerColor(player.Color);
    frame->SetActive(true);
    const auto filling = frame->Get<Image>();
    filling->fill = 0;
    return filling;
}

float ControlUIButton::GetProgress(const std::string& playerGuid) const
{
    const auto frame = m_PlayerProgressFrames.find(playerGuid);
    return frame != m_PlayerProgressFrames.end() && frame->second->object->IsActive() ? frame->second->fill : 0;
}

void ControlUIButton::SetProgress(const std::string& playerGuid, float progress)
{
    if (!m_PlayerProgressFrameTemplate)
        return;
    const auto frame = m_PlayerProgressFrames.find(playerGuid);
    if (frame == m_PlayerProgressFrames.end()) {
        D::CoreError("Progress frame missing for " + playerGuid);
        return;
    }
    if (!frame->second->object->IsActive())
        return;
    frame->second->fill = progress;
    ArrangeFrames();
}

// The progress frames of players who hold the same button overlap. The longest is drawn first so that every end stays visible.
void ControlUIButton::ArrangeFrames()
{
    std::vector<Ref<Image>> frames;
    for (const auto& [guid, frame] : m_PlayerProgressFrames)
        if (frame->fill > 0)
            frames.push_back(frame);
    if (m_Track)
        m_Track->SetActive(!frames.empty());
    std::stable_sort(frames.begin(), frames.end(), [](const auto& one, const auto& other) { return one->fill > other->fill; });
    for (size_t i = 1; i < frames.size(); ++i) {
        Transform &longer = frames[i - 1]->transform(), &shorter = frames[i]->transform();
        if (shorter.SiblingIndex() < longer.SiblingIndex())
            shorter.SetSiblingIndex(longer.SiblingIndex());
    }
}

void ControlUIButton::ResetAllProgress()
{
    for (const auto& [guid, frame] : m_PlayerProgressFrames)
        frame->fill = 0;
    ArrangeFrames();
}
