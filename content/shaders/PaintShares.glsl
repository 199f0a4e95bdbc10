// The share of each of four colours on a painted surface, at an eighth of the paint map's resolution.
#include "fullscreen"
#ifdef FRAGMENT
uniform vec4 _Paint1; //= 9 9 9 0
uniform vec4 _Paint2; //= 9 9 9 0
uniform vec4 _Paint3; //= 9 9 9 0
uniform vec4 _Paint4; //= 9 9 9 0

float Away(vec3 color, vec4 from) { return dot(color - from.rgb, color - from.rgb); }

void main()
{
    ivec2 corner = ivec2(gl_FragCoord.xy) * 8;
    result = vec4(0.0);
    for (int i = 0; i < 64; ++i) {
        vec4 paint = texelFetch(_MainTex, corner + ivec2(i & 7, i >> 3), 0);
        vec3 color = paint.rgb / max(paint.a, 0.01);
        vec4 away = vec4(Away(color, _Paint1), Away(color, _Paint2), Away(color, _Paint3), Away(color, _Paint4));
        result += paint.a / 64.0 * step(away, vec4(min(min(away.x, away.y), min(away.z, away.w))));
    }
}
#endif
