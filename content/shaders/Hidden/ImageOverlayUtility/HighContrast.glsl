#version 300 es
// The overlay in black and white.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return vec3(Lightness()); }
#endif
