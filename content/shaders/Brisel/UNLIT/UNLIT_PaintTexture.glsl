#version 300 es
// Paints a brush's shape in one colour.
#include "brush"
#ifdef FRAGMENT
vec4 Shade()
{
    float alpha = Brush() * color.a;
    return vec4(color.rgb * alpha, alpha);
}
#endif
