#pragma once
#include "engine/core/Core.h"

// Arabic for whoever draws from left to right without sense of direction: letters in their joined forms, back to front.
// Labels take it by SetVisualText and read it back, so tags, numbers and names in it stay as they are.
namespace ArabicSupportExtension {
// With `richTextEnabled` tags stay whole. Labels always draw marks on their letters; `combineTashkil` makes one sign of two marks for
// others.
std::string FixWithRichSupport(const std::string& text, bool showTashkeel, bool useHinduNumbers, bool richTextEnabled,
                               bool combineTashkil = false);
std::string ReverseText(const std::string& text); // letter by letter, tags too
}
