// Shared by the simulations of hair, fur and leaves. Each thread moves one vertex, starting from its position in the last frame.
layout(local_size_x = 64) in;

layout(std430) readonly buffer _VertexPos { float restPositions[]; }; // at rest, in object space
layout(std430) readonly buffer _Input { vec4 oldPositions[]; };       // in world space
layout(std430) writeonly buffer _Output { vec4 newPositions[]; };

uniform int _initialize;
uniform int _VertexCount;
uniform mat4 _objectToWorld;

// Position of a vertex at rest, in world space.
vec3 RestPosition(int i)
{
    return (_objectToWorld * vec4(restPositions[3 * i], restPositions[3 * i + 1], restPositions[3 * i + 2], 1.0)).xyz;
}

// Speed of the wind, metres per second.
vec3 Wind(vec3 at, float time)
{
    float wave = time * 1.1 + dot(at, vec3(0.5, 0.2, 0.4));
    return vec3(0.3, 0.05, 0.15) * (0.4 + sin(wave) + 0.4 * sin(2.7 * wave));
}
