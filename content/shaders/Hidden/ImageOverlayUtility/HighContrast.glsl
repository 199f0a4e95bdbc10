#version 300 es
// Only its light and its dark.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return vec3(Lightness()); }
#endif
