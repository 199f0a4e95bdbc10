#version 300 es
// The difference between the two images: black where they are equal.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return abs(texture(_MainTex, uv).rgb - texture(_Overlay, uv).rgb); }
#endif
