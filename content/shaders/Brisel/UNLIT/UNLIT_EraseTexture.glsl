#version 300 es
#pragma erase
// Erases all paint below a brush completely, because any remaining paint would still count.
#include "brush"
#ifdef FRAGMENT
vec4 Shade() { return vec4(Brush() > 0.0 ? 1.0 : 0.0); }
#endif
