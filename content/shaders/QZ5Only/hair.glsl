// As stiff as each vertex says: a tree bends as a whole.
#include "QZ5Only/soft"

layout(std430) readonly buffer _VertexStiffnessFactor { float stiffness[]; };

void main()
{
    int i = int(gl_GlobalInvocationID.x);
    if (i < _VertexCount)
        Follow(i, clamp(stiffness[i], 0.0, 1.0));
}
