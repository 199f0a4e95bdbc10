#version 300 es
// Ribbons: cords, trails and rays of light. uv.y: position along the ribbon.
#define NARROWS
#include "quad"
#ifdef FRAGMENT
vec4 Shade()
{
    float side = 2.0 * quadPosition.x - 1.0, alpha = color.a;
    vec3 light = color.rgb;
#if defined(CORD) // round, twisted from strands. uv.y is in widths of the cord
    float round = sqrt(max(1.0 - side * side, 0.0));
    float strand = abs(fract(uv.y * 0.7 + 0.32 * asin(clamp(side, -1.0, 1.0))) - 0.5) * 2.0; // 0 in the groove
    float fine = clamp(2.0 - 2.5 * fwidth(uv.y), 0.0, 1.0);                                  // at a distance, the strands are invisible
    light *= (0.5 + 0.6 * round) * mix(1.0, 0.72 + 0.4 * smoothstep(0.0, 0.5, strand), fine);
    alpha *= clamp((1.0 - abs(side)) / max(fwidth(side), 0.0001), 0.0, 1.0);
#elif defined(TRAIL) // three brush strokes side by side, with pointed ends. uv.y: 0 at the moving object, 1 at the trail's end
    float stroke = cos(4.7 * side), end = 0.55 + 0.45 * stroke * stroke;
    // Starts behind the object, so that the trail does not cover it.
    alpha *= smoothstep(0.0, 0.3, 1.0 - abs(side)) * smoothstep(0.0, 0.2, end - uv.y) * smoothstep(0.0, 0.12, uv.y);
    light = mix(light, vec3(1.0), 0.3 * stroke * stroke * (1.0 - uv.y));
#else // a ray of light: opaque in the middle, fades out towards its sides
    alpha *= smoothstep(0.0, 0.8, 1.0 - abs(side));
#endif
    return vec4(min(light, 1.0) * alpha, alpha);
}
#endif
