#pragma once
#include "engine/core/Core.h"

// Prepares Arabic text for renderers that always draw from left to right: joins the letters and reverses their order.
// Labels take the result through SetVisualText and convert it back, so tags, numbers and names in it stay as they are.
namespace ArabicSupportExtension {
// With `richTextEnabled`, tags stay whole. `combineTashkil` merges two marks into one character for other renderers; labels always draw
// marks on their letters.
std::string FixWithRichSupport(const std::string& text, bool showTashkeel, bool useHinduNumbers, bool richTextEnabled,
                               bool combineTashkil = false);
std::string ReverseText(const std::string& text); // reverses every character, also in tags
}
