// Draws only the depth of objects, for the sun's shadow map and for signs. The SOFT variants blur the shadow map.
#ifdef SOFT
#include "fullscreen"
#ifdef FRAGMENT
uniform sampler2D picture;
uniform vec2 way; // from one sample to the next, in texture coordinates
void main()
{
#ifdef FIRST
    // e^(40 z) and its square, at half the resolution.
    ivec2 at = ivec2(gl_FragCoord.xy) * 2;
    vec2 sum = vec2(0.0);
    for (int i = 0; i < 4; ++i) {
        float e = exp(40.0 * texelFetch(picture, at + ivec2(i & 1, i >> 1), 0).r);
        sum += vec2(e, e * e);
    }
    result = vec4(sum * 0.25, 0.0, 0.0);
#else
    const float weights[5] = float[](0.2042, 0.1802, 0.1238, 0.0663, 0.0276);
    vec2 sum = texture(picture, uv).rg * weights[0];
    for (int i = 1; i < 5; ++i)
        sum += (texture(picture, uv + way * float(i)).rg + texture(picture, uv - way * float(i)).rg) * weights[i];
    result = vec4(sum, 0.0, 0.0);
#endif
}
#endif
#else
#ifdef VERTEX
layout(location = 0) in vec3 position;
uniform mat4 toPicture;
#include "skin"
void main()
{
    gl_Position = toPicture * WorldPosition(position);
}
#else
void main() {}
#endif
#endif
