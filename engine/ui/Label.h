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
    bool rightToLeft = false; // where lines begin, and on which side punctuation falls. Names and numbers inside keep their own way
    float size = 50, minSize = 34, maxSize = 72; // with autoSize the last two count
    float characterSpacing = 0;                  // hundredths of the size
    Align horizontal = Align::Center, vertical = Align::Center;
    Ref<Font> font;
    Ref<TextLook> look;
    bool lastBelow = false; // where letters overlap, the first one lies on top
    bool hasCaret = false;  // while it is being written
    float glow = 0;         // canvas units, around the letters and their outline
    Color glowColor;

    // Always in the order of reading.
    void SetText(std::string value) { text = std::move(value), isVisual = false; }
    // Text that was put back to front, with joined letters, as some renderers need it. It is read back.
    void SetVisualText(std::string value) { text = std::move(value), isVisual = true; }
    const std::string& Text() const { return text; } // as it was set
    std::string LogicalText() const;                 // in the order of reading, whichever way it was set

    struct Measure {
        float size = 0, width = 0, height = 0; // of the letters; of the widest line; of all lines
        int lines = 0;
        bool fits = true;
    };
    Measure Measured() const; // in its present rectangle

    void Draw(Painter& painter, const Sight& sight) override;

private:
    const PlacedText& Placed(Vector2 area) const;
    const Font& FontToUse() const;

    std::string text;
    bool isVisual = false;

    // What was shaped and placed, and for what: made anew only when that is different.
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
          vertical, font, look, lastBelow, glow, glowColor)
};

// Two classes, because players' colours are handed out by class.
class PlainLabel : public Label {
    CLASS(PlainLabel, Label)
};
class RichLabel : public Label {
    CLASS(RichLabel, Label)
};
}
