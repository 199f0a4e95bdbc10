#pragma once
#include "engine/ui/Controls.h"
#include "game/foundation/BRMonoBehaviour.h"

// Notifies listeners when the control on its object is selected or deselected.
class UISelectionEventSender : public BRGameObject, public SelectHandler, public DeselectHandler {
public:
    Delegate<Ref<Selectable>, bool> SelectionSenderEvent;

    Ref<Selectable> SelectableObject() const { return object->Get<Selectable>(); }

    void OnSelect(ControlEvent&) override { SelectionSenderEvent(SelectableObject(), true); }
    void OnDeselect(ControlEvent&) override { SelectionSenderEvent(SelectableObject(), false); }

    CLASS(UISelectionEventSender, BRGameObject)
};
