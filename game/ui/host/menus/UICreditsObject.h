#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"
#include "game/foundation/BRMonoBehaviour.h"

// A line of the credits. UICredits copies the template of the line's type, sets the data and calls Init.
class UICreditsObject : public BRGameObject {
public:
    std::string type, data, data2;
    float width = 0, height = 0; // as given in the text; no line uses them yet

    virtual void Init() {}
    // The height of a line that is created from this template with this text.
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

// Empty space. Its text is a number that multiplies the template's height.
class UICreditsObjectSpace : public UICreditsObject {
public:
    void Init() override;
    float HeightWith(const std::string& text) const override;

private:
    Ref<Rectangle> m_Space; // the rectangle that gets the height; null: the one on this object

    CLASS(UICreditsObjectSpace, UICreditsObject, m_Space)
};

// Expects a decimal point, whatever the system's language. Empty if the text is not a number.
std::optional<float> ReadCreditsNumber(std::string_view text);
