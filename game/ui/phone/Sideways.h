#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// A phone that is held sideways shows everything smaller, but a line has room for much more.

// These words stay as large as they are upright.
class SidewaysWords : public Component {
public:
    void OnCreate() override { m_UprightSize = object->Get<Label>()->maxSize; }
    void OnFrame() override;

private:
    float m_UprightSize = 0;

    CLASS(SidewaysWords, Component)
};

// This grows about its pivot, so that a thumb finds it.
class SidewaysSize : public Component {
public:
    void OnFrame() override;

private:
    float m_Size = 1.5f;

    CLASS(SidewaysSize, Component, m_Size)
};

// This stands higher, or lower.
class SidewaysPlace : public Component {
public:
    void OnCreate() override { m_Upright = Height(); }
    void OnFrame() override;

private:
    float& Height() const { return static_cast<Rectangle&>(transform()).anchoredPosition.y; }

    float m_Higher = 0; // canvas units
    float m_Upright = 0;

    CLASS(SidewaysPlace, Component, m_Higher)
};
