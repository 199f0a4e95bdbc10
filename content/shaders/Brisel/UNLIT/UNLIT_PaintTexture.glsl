#version 300 es
// Stamps a brush in a colour.
#include "stamp"
#ifdef FRAGMENT
vec4 Shade()
{
    float alpha = Brush() * color.a;
    return vec4(color.rgb * alpha, alpha);
}
#endif
