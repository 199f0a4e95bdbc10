// Fur whose strands differ: textures of the body below it define their properties.
#include "QZ5Only/swing"

layout(std430) readonly buffer _VertexUV { vec2 vertexUvs[]; }; // y: 0 at the root, 1 at the tip
// Six per vertex: stiffness, friction, pull, gravity, shortest and longest length.
layout(std430) readonly buffer _FurProperties { float properties[]; };

uniform float _minDistanceToRoot; // fraction of a strand, from its root, that does not bend
uniform float _DeltaTime;
uniform float _Scale;
uniform vec4 _StiffnessFrictionPull;
uniform vec4 _GravityExtension;
uniform vec4 _deltaPos; // from the object's position to its position in the last frame
uniform vec4 _Time;     // x: seconds; 0: no wind

void main()
{
    int i = int(gl_GlobalInvocationID.x), own = 6 * i;
    if (i >= _VertexCount)
        return;
    Strand strand;
    strand.stiffness = _StiffnessFrictionPull.x * properties[own];
    strand.friction = _StiffnessFrictionPull.y * properties[own + 1];
    strand.pull = _StiffnessFrictionPull.z * properties[own + 2];
    strand.gravity = _GravityExtension.x * properties[own + 3];
    strand.lengths = _GravityExtension.yz * vec2(properties[own + 4], properties[own + 5]);
    strand.size = _Scale;
    float bends = clamp((vertexUvs[i].y - _minDistanceToRoot) / max(1.0 - _minDistanceToRoot, 0.001), 0.0, 1.0);
    vec3 air = _Time.x > 0.0 ? Wind(RestPosition(i), _Time.x) : vec3(0.0);
    Swing(i, strand, bends, -_deltaPos.xyz, air, _DeltaTime);
}
