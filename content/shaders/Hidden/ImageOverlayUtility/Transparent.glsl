#version 300 es
// Half clear.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return texture(_Overlay, uv).rgb; }
#endif
