#version 300 es
#pragma erase
// Takes away all paint below a brush, to exactly nothing: what is left would still count.
#include "stamp"
#ifdef FRAGMENT
vec4 Shade() { return vec4(Brush() > 0.0 ? 1.0 : 0.0); }
#endif
