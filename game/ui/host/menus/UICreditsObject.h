#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"
#include "game/foundation/BRMonoBehaviour.h"

// A line of the credits. The roll copies the one whose type the text names, fills it in and calls Init.
class UICreditsObject : public BRGameObject {
public:
    std::string type, data, data2;
    float width = 0, height = 0; // as the text says; no line uses them yet

    virtual void Init() {}
    // Of a line that is made from this template with such a text.
    virtual float HeightWith(const std::string& text) const { return static_cast<Rectangle&>(transform()).sizeDelta.y; }

    CLASS(UICreditsObject, BRGameObject, type)
};

class UICreditsObjectSingleColumn : public UICreditsObject {
public:
    void Init() override { m_Text->SetText(data); }

private:
    Ref<RichLabel> m_Text;

    CLASS(UICreditsObjectSingleColumn, UICreditsObject, m_Text)
};

class UICreditsObjectTwoColumns : public UICreditsObject {
public:
    void Init() override;

private:
    Ref<RichLabel> m_Text, m_Text2;

    CLASS(UICreditsObjectTwoColumns, UICreditsObject, m_Text, m_Text2)
};

// Nothing, as high as its number says.
class UICreditsObjectSpace : public UICreditsObject {
public:
    void Init() override;
    float HeightWith(const std::string& text) const override;

private:
    Ref<Rectangle> m_Space; // none: its own

    CLASS(UICreditsObjectSpace, UICreditsObject, m_Space)
};

std::optional<float> ReadCreditsNumber(std::string_view text); // with a point, whatever the machine's language; none when it is none
