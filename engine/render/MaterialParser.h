#pragma once
#include "Material.h"

namespace engine {
// Parses `2f86ee a9d0fb  stripes .3  gloss .2  fuzz 1  fur .018  glow 1`: colour, second colour, pattern and its size, surface properties.
void ParseMaterial(std::string_view text, Material& material, const std::function<void(std::string)>& wrong);
}
