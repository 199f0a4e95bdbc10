// Strands that bend separately. They are softer further from their roots.
#include "QZ5Only/soft"

layout(std430) readonly buffer _VertexUV { vec2 vertexUvs[]; }; // y: 0 at the root, 1 at the tip

void main()
{
    int i = int(gl_GlobalInvocationID.x);
    if (i < _VertexCount)
        Follow(i, clamp(1.0 - vertexUvs[i].y, 0.0, 1.0));
}
