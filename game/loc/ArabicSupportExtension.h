#pragma once
#include "engine/core/Core.h"

// Arabic for whoever draws from left to right without sense of direction: letters in their joined forms, back to front.
// Labels take it by SetVisualText and read it back, so tags, numbers and names in it stay as they are.
namespace ArabicSupportExtension {
// Marks are joined with their letters when they are drawn. With `richTextEnabled` tags stay whole.
std::string FixWithRichSupport(const std::string& text, bool showTashkeel, bool useHinduNumbers, bool richTextEnabled);
std::string ReverseText(const std::string& text); // letter by letter, tags too
}
