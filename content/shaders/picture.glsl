#version 300 es
// A plain or textured quad.
#include "quad"
#ifdef FRAGMENT
vec4 Shade() { return texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a); }
#endif
