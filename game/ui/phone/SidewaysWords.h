#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// Words on a phone. Held sideways it shows everything smaller, but a line has room for twice as many: they stay as large as they were.
class SidewaysWords : public Component {
public:
    void OnCreate() override { m_UprightSize = object->Get<Label>()->maxSize; }
    void OnFrame() override;

private:
    float m_UprightSize = 0;

    CLASS(SidewaysWords, Component)
};
