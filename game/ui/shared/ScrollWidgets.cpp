#include "ScrollWidgets.h"
#include "game/net/NetworkTypeHandler.h"

REGISTER(ScrollSnapItem)
REGISTER(ScrollSnapper, Initialize)
REGISTER(SwipeItemBase, SetPosition)
REGISTER(UIDragHandler)

void ScrollSnapItem::SetFocus(bool focused, bool instant)
{
    if (std::exchange(m_IsFocused, focused) == focused)
        return;
    if (focused)
        ItemFocused(instant);
    else
        ItemDefocused(instant);
}

void ScrollSnapper::Initialize(bool forceInit)
{
    if (m_IsInitialized && !forceInit)
        return;
    m_IsInitialized = true;
    m_Items.clear();
    for (SceneObject* child : ItemParentPanel->object->Children())
        if (const auto item = child->Get<ScrollSnapItem>(); item && (child->OwnActive() || !m_UseOnlyActiveItems)) {
            m_Items.push_back(item);
            if (const auto sender = item->m_SelectableSender; sender && NetworkTypeHandler::IsServer()) {
                sender->SelectionSenderEvent.Remove(this, &ScrollSnapper::OnItemSelectionUpdate);
                sender->SelectionSenderEvent.Add(this, &ScrollSnapper::OnItemSelectionUpdate);
            }
        }
}

void ScrollSnapper::OnItemSelectionUpdate(Ref<Selectable> control, bool selected)
{
    const auto found = std::find(m_Items.begin(), m_Items.end(), control->object->InParents<ScrollSnapItem>(true));
    if (selected && found != m_Items.end())
        m_ClosestIndexInFocusForced = found - m_Items.begin();
}

void ScrollSnapper::OnFrame()
{
    static constexpr int near = 2; // entries on each side that can be seen
    const int last = static_cast<int>(m_Items.size()) - 1;
    m_ClosestIndexInFocus = m_ClosestIndexInFocusForced >= 0 ? m_ClosestIndexInFocusForced
                                                             : static_cast<int>(std::nearbyint(Clamp01(m_Scrollbar->value) * last));
    if (!m_OptimizeContent || !NetworkTypeHandler::IsClient())
        return;
    for (int i = 0; i <= last; ++i)
        m_Items[i]->ToggleContentVisibility(std::abs(i - m_ClosestIndexInFocus) <= near);
}

void SwipeItemBase::Initialize(Ref<Sprite> picture, Color backgroundColor)
{
    m_Image->picture = picture;
    m_BackgroundImage->color = backgroundColor;
}

void SwipeItemBase::SetPosition(float position)
{
    const float angle = 2 * Pi * position;
    const float depth = 2 * std::min(std::abs(position), std::abs(position - 1));
    transform().SetLocalPosition({std::sin(angle) * m_Width / 2, -std::cos(angle) * m_Height / 2, transform().LocalPosition().z});
    m_Image->color = Lerp(Color(), m_BehindColor, depth);
    m_Image->transform().SetLocalScale(Vector3(1 - depth * m_BehindScale));
}
