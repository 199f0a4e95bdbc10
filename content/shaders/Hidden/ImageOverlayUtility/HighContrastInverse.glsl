#version 300 es
// Its light is dark, its dark light.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return vec3(1.0 - Lightness()); }
#endif
