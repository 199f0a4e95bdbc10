#pragma once
#include "engine/ui/Controls.h"
#include "UISelectionEventSender.h"

// A list entry that is notified when it gains or loses the focus of its list.
class ScrollSnapItem : public BRGameObject {
public:
    Ref<Rectangle> Rtransform;
    Ref<UISelectionEventSender> m_SelectableSender;

    void SetFocus(bool focused, bool instant); // the first call always notifies, later calls only if it changes

    virtual void ItemFocused(bool instant) {}
    virtual void ItemDefocused(bool instant) {}
    virtual void ToggleContentVisibility(bool toggled) {}

private:
    std::optional<bool> m_IsFocused;

    CLASS(ScrollSnapItem, BRGameObject, Rtransform, m_SelectableSender)
};

// Finds the list entry in focus: the last one selected by gamepad, otherwise the one at the scroll bar's position. Phones show only the
// content of entries near it.
class ScrollSnapper : public BRGameObject {
public:
    void Initialize(bool forceInit);
    int ClosestIndexInFocus() const { return m_ClosestIndexInFocus; }

    void OnFrame() override;

private:
    void OnItemSelectionUpdate(Ref<Selectable> control, bool selected);

    Ref<Rectangle> ItemParentPanel;
    Ref<ScrollBar> m_Scrollbar;
    std::vector<Ref<ScrollSnapItem>> m_Items;
    bool m_UseOnlyActiveItems = true;
    bool m_OptimizeContent = true;

    bool m_IsInitialized = false;
    int m_ClosestIndexInFocus = 0, m_ClosestIndexInFocusForced = -1;

    CLASS(ScrollSnapper, BRGameObject, ItemParentPanel, m_Scrollbar, m_Items, m_UseOnlyActiveItems, m_OptimizeContent)
};

struct ISwipeItem {
    virtual ~ISwipeItem() = default;
    virtual void SetPosition(float position) = 0;
};

// An image on a carousel.
class SwipeItemBase : public BRGameObject, public ISwipeItem {
public:
    void Initialize(Ref<Sprite> picture, Color backgroundColor);
    void SetPosition(float position) override; // 0 in front, .5 behind, 1 in front again

private:
    Ref<Image> m_Image, m_BackgroundImage;
    float m_Width = 300, m_Height = 100;
    Color m_BehindColor{1, 1, 1, .5f};
    float m_BehindScale = .5f; // subtracted from its scale when it is behind

    CLASS(SwipeItemBase, BRGameObject, m_Image, m_BackgroundImage, m_Width, m_Height, m_BehindColor, m_BehindScale)
};

// Notifies listeners when the player starts to drag on its object. The drag still scrolls the list there.
class UIDragHandler : public BRGameObject, public DragBeginHandler {
public:
    Delegate<> OnDragStarted;

    void OnDragBegin(PointerEvent&) override { OnDragStarted(); }

    CLASS(UIDragHandler, BRGameObject)
};
