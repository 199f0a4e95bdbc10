// Moves the vertices of a skinned mesh with its bones. Positions are in object space.
layout(local_size_x = 64) in;

struct Vertex {
    vec4 place, shares;
    ivec4 bones;
};
layout(std430) readonly buffer _Input { Vertex vertices[]; };
layout(std430) readonly buffer _BonesTx { mat4 bones[]; };
layout(std430) writeonly buffer _Output { float places[]; };
uniform int _VertexCount;

void main()
{
    int i = int(gl_GlobalInvocationID.x);
    if (i >= _VertexCount)
        return;
    Vertex vertex = vertices[i];
    vec3 place = vec3(0.0);
    for (int b = 0; b < 4; ++b)
        place += vertex.shares[b] * (bones[vertex.bones[b]] * vertex.place).xyz;
    for (int axis = 0; axis < 3; ++axis)
        places[3 * i + axis] = place[axis];
}
