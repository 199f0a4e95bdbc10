#version 300 es
// Bands of a picture that slide away, each drawn as it is.
#include "quad"
#ifdef FRAGMENT
vec4 Shade() { return texture(_MainTex, uv); }
#endif
