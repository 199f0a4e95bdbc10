// A texture that is projected onto solid objects.
#include "scene"

uniform vec4 _Color; //= 1 1 1 1
uniform sampler2D _ShadowTex;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
#include "skin"
uniform mat4 toPicture;
out vec3 at;       // position in the texture; z: along the projection. Each is 0 … 1 inside
out float towards; // 1: the surface faces the projector

void main()
{
    mat4 toWorld = ToWorld();
    vec4 world = WorldPosition(position);
    at = (toPicture * world).xyz;
    towards = -dot(normalize(mat3(toWorld) * normal), normalize(vec3(toPicture[0].z, toPicture[1].z, toPicture[2].z)));
    gl_Position = worldToClip * world;
}

#else
in vec3 at;
in float towards;
layout(location = 0) out vec4 result;

void main()
{
    if (any(lessThan(at, vec3(0.0))) || any(greaterThan(at, vec3(1.0))))
        discard;
    vec4 picture = texture(_ShadowTex, at.xy);
    float alpha = picture.a * _Color.a * smoothstep(0.1, 0.4, towards); // otherwise the texture would be smeared down walls
    vec3 color = ToLinear(picture.rgb / max(picture.a, 0.01)) * _Color.rgb;
#ifdef PLAIN
    color = ToSrgb(color);
#endif
    result = vec4(color * alpha, alpha);
}
#endif
