// The sky behind everything: haze at the horizon, a deeper blue above.
#include "scene"
uniform mat4 toWorld; // from clip space
#ifdef VERTEX
out vec3 way; // from the camera, in world space
void main()
{
    vec2 at = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2) * 2.0 - 1.0;
    vec4 far = toWorld * vec4(at, 1.0, 1.0);
    way = far.xyz / far.w - eye.xyz;
    gl_Position = vec4(at, 1.0, 1.0);
}
#else
in vec3 way;
layout(location = 0) out vec4 result;
void main()
{
    float up = clamp(normalize(way).y, 0.0, 1.0);
    vec3 light = mix(haze.rgb, haze.rgb * vec3(0.55, 0.75, 1.0), sqrt(up));
#ifdef PLAIN
    result = vec4(ToSrgb(ToneMap(light)), 1.0);
#else
    result = vec4(light, -1.0);
#endif
}
#endif
