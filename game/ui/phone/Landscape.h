#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// These components adapt widgets to a phone in landscape orientation, which shows everything smaller, but has room for much longer lines.

// Keeps a label's text as large as in portrait orientation.
class LandscapeTextSize : public Component {
public:
    void OnCreate() override { m_UprightSize = object->Get<Label>()->maxSize; }
    void OnFrame() override;

private:
    float m_UprightSize = 0;

    CLASS(LandscapeTextSize, Component)
};

// Enlarges a widget about its pivot in landscape orientation, so that it is easy to hit with a thumb.
class LandscapeScale : public Component {
public:
    void OnFrame() override;

private:
    float m_Size = 1.5f;

    CLASS(LandscapeScale, Component, m_Size)
};

// Moves a widget up or down in landscape orientation.
class LandscapeOffset : public Component {
public:
    void OnCreate() override { m_Upright = Height(); }
    void OnFrame() override;

private:
    float& Height() const { return static_cast<Rectangle&>(transform()).anchoredPosition.y; }

    float m_Up = 0; // canvas units; negative: down
    float m_Upright = 0;

    CLASS(LandscapeOffset, Component, m_Up)
};
