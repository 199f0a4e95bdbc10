#version 300 es
// What something leaves behind in the air: full in its middle, gone at its sides.
#include "quad"
#ifdef FRAGMENT
vec4 Shade()
{
    float alpha = color.a * smoothstep(0.0, 0.8, 1.0 - abs(2.0 * place.x - 1.0));
    return vec4(color.rgb * alpha, alpha);
}
#endif
