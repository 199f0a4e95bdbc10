// Moves the vertices of a skinned mesh with its bones. Positions are in object space.
layout(local_size_x = 64) in;

struct Vertex {
    vec4 position, weights;
    ivec4 bones;
};
layout(std430) readonly buffer _Input { Vertex vertices[]; };
layout(std430) readonly buffer _BonesTx { mat4 bones[]; };
layout(std430) writeonly buffer _Output { float newPositions[]; };
uniform int _VertexCount;

void main()
{
    int i = int(gl_GlobalInvocationID.x);
    if (i >= _VertexCount)
        return;
    Vertex vertex = vertices[i];
    vec3 position = vec3(0.0);
    for (int b = 0; b < 4; ++b)
        position += vertex.weights[b] * (bones[vertex.bones[b]] * vertex.position).xyz;
    for (int axis = 0; axis < 3; ++axis)
        newPositions[3 * i + axis] = position[axis];
}
