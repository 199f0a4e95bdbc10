#version 300 es
// The overlay's outlines, in green.
#include "overlay"
#ifdef FRAGMENT
vec3 Compared()
{
    vec2 pixel = 1.0 / vec2(textureSize(_Overlay, 0));
    vec3 across = texture(_Overlay, uv + vec2(pixel.x, 0.0)).rgb - texture(_Overlay, uv - vec2(pixel.x, 0.0)).rgb;
    vec3 upwards = texture(_Overlay, uv + vec2(0.0, pixel.y)).rgb - texture(_Overlay, uv - vec2(0.0, pixel.y)).rgb;
    float edge = smoothstep(0.05, 0.3, length(across) + length(upwards));
    return mix(texture(_MainTex, uv).rgb, vec3(0.0, 1.0, 0.0), edge);
}
#endif
