#version 300 es
// The overlay itself, unchanged.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return texture(_Overlay, uv).rgb; }
#endif
