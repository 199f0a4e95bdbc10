#version 300 es
// A quad in one colour or with a texture.
#include "quad"
#ifdef FRAGMENT
vec4 Shade() { return texture(_MainTex, uv) * vec4(color.rgb * color.a, color.a); }
#endif
