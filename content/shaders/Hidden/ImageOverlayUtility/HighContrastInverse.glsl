#version 300 es
// The overlay in black and white, inverted.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return vec3(1.0 - Lightness()); }
#endif
