#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// A phone held sideways shows everything smaller, but has room for much longer lines. These components adapt widgets to that.

// Keeps a label's text as large as on an upright phone.
class SidewaysWords : public Component {
public:
    void OnCreate() override { m_UprightSize = object->Get<Label>()->maxSize; }
    void OnFrame() override;

private:
    float m_UprightSize = 0;

    CLASS(SidewaysWords, Component)
};

// Enlarges a widget about its pivot, so that it is easy to hit with a thumb.
class SidewaysSize : public Component {
public:
    void OnFrame() override;

private:
    float m_Size = 1.5f;

    CLASS(SidewaysSize, Component, m_Size)
};

// Moves a widget up, or down.
class SidewaysPlace : public Component {
public:
    void OnCreate() override { m_Upright = Height(); }
    void OnFrame() override;

private:
    float& Height() const { return static_cast<Rectangle&>(transform()).anchoredPosition.y; }

    float m_Higher = 0; // canvas units; negative: lower
    float m_Upright = 0;

    CLASS(SidewaysPlace, Component, m_Higher)
};
