// Fur whose strands all have the same properties. No wind moves it.
#include "QZ5Only/swing"

uniform vec4 _StiffnessFrictionPullDt;
uniform vec4 _GravityExtensionScale;

void main()
{
    int i = int(gl_GlobalInvocationID.x);
    if (i >= _VertexCount)
        return;
    vec4 forces = _StiffnessFrictionPullDt, lengths = _GravityExtensionScale;
    Strand strand = Strand(forces.x, forces.y, forces.z, lengths.x, lengths.yz, lengths.w);
    float bends = min(distance(RestPosition(i), RootPosition(i)) / max(lengths.w, 0.0001), 1.0);
    Swing(i, strand, bends, vec3(0.0), vec3(0.0), forces.w);
}
