#version 300 es
// One of the bands in which an image slides away.
#include "quad"
#ifdef FRAGMENT
vec4 Shade() { return texture(_MainTex, uv); }
#endif
