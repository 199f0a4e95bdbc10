#pragma once
#include "Material.h"

namespace engine {
// `2f86ee a9d0fb  stripes .3  gloss .2  fuzz 1  fur .018  glow 1`: colour, second colour, pattern and size, then what the surface is like.
void ReadMaterialWords(std::string_view text, Material& material, const std::function<void(std::string)>& wrong);
}
