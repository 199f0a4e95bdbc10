// What all kinds of hair and leaves have in common: each thread moves one vertex on from where it was in the last frame.
layout(local_size_x = 64) in;

layout(std430) readonly buffer _VertexPos { float vertexPlaces[]; }; // at rest, in the object's space
layout(std430) readonly buffer _Input { vec4 placesBefore[]; };      // in the world
layout(std430) writeonly buffer _Output { vec4 places[]; };

uniform int _initialize;
uniform int _VertexCount;
uniform mat4 _objectToWorld;

vec3 Rest(int i)
{
    return (_objectToWorld * vec4(vertexPlaces[3 * i], vertexPlaces[3 * i + 1], vertexPlaces[3 * i + 2], 1.0)).xyz;
}

vec3 Breeze(vec3 at, float time) // metres a second
{
    float wave = time * 1.1 + dot(at, vec3(0.5, 0.2, 0.4));
    return vec3(0.3, 0.05, 0.15) * (0.4 + sin(wave) + 0.4 * sin(2.7 * wave));
}
