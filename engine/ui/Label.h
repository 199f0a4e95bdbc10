#pragma once
#include "Graphic.h"
#include "Text.h"

namespace engine {
// Text in any language. Tags: Markup.h.
class Label : public Graphic {
public:
    bool richText = true; // off for names that come from the network
    bool autoSize = false;
    bool wrap = true;
    // Base direction: decides where lines begin and on which side punctuation is placed. Names and numbers inside keep their own direction.
    bool rightToLeft = false;
    float size = 50, minSize = 34, maxSize = 72; // autoSize chooses between the last two and ignores `size`
    float characterSpacing = 0;                  // hundredths of the size
    Align horizontal = Align::Center, vertical = Align::Center;
    Ref<Font> font;
    Ref<TextLook> look;
    bool firstOnTop = false; // where letters overlap, the first one lies on top
    bool hasCaret = false;   // while an InputField edits it
    float glow = 0;          // canvas units, around the letters and their outline
    Color glowColor;

    // Takes text in reading order.
    void SetText(std::string value) { text = std::move(value), isVisual = false; }
    // Takes text with reversed characters and joined letters, as some renderers need it, and restores the reading order.
    void SetVisualText(std::string value) { text = std::move(value), isVisual = true; }
    const std::string& Text() const { return text; } // as it was set
    std::string LogicalText() const;                 // in reading order, whichever way it was set

    struct Measure {
        float size = 0, width = 0, height = 0; // font size; width of the widest line; height of all lines
        int lines = 0;
        bool fits = true;
    };
    Measure Measured() const; // in its current rectangle

    void Draw(Painter& painter, const DrawContext& context) override;

private:
    const PlacedText& Placed(Vector2 area) const;
    const Font& FontToUse() const;

    std::string text;
    bool isVisual = false;

    // Cache of the shaped and placed text, with the inputs that it was made from. It is rebuilt only when these change.
    struct Shaping {
        std::string text, language;
        const Font* font = nullptr;
        bool isVisual = false, richText = false, rightToLeft = false;
        float spacing = 0;
        bool operator==(const Shaping&) const = default;
    };
    struct Kept {
        Shaping shapedFor;
        Markup markup;
        ShapedText shaped;
        TextBox placedFor;
        PlacedText placed;
    };
    mutable Kept m_Kept;

    CLASS(Label, Graphic, text, isVisual, richText, autoSize, wrap, rightToLeft, size, minSize, maxSize, characterSpacing, horizontal,
          vertical, font, look, firstOnTop, glow, glowColor)
};

// Two classes, because the game chooses by class which labels take a player's colour.
class PlainLabel : public Label {
    CLASS(PlainLabel, Label)
};
class RichLabel : public Label {
    CLASS(RichLabel, Label)
};
}
