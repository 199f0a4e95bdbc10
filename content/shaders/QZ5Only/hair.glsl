// Each vertex has its own stiffness, so that a tree, for example, bends as a whole.
#include "QZ5Only/soft"

layout(std430) readonly buffer _VertexStiffnessFactor { float stiffness[]; };

void main()
{
    int i = int(gl_GlobalInvocationID.x);
    if (i < _VertexCount)
        Follow(i, clamp(stiffness[i], 0.0, 1.0));
}
