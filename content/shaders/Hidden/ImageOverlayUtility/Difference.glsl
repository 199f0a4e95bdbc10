#version 300 es
// Black where both are the same.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared() { return abs(texture(_MainTex, uv).rgb - texture(_Overlay, uv).rgb); }
#endif
