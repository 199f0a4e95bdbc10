// Fur whose strands differ from each other, as painted on the body below it.
#include "QZ5Only/swing"

layout(std430) readonly buffer _VertexUV { vec2 vertexUvs[]; };        // y: 0 at the root, 1 at the tip
layout(std430) readonly buffer _FurProperties { float properties[]; }; // stiffness, friction, pull, gravity, least and most length

uniform float _minDistanceToRoot; // the part of a strand that does not bend
uniform float _DeltaTime;
uniform float _Scale;
uniform vec4 _StiffnessFrictionPull;
uniform vec4 _GravityExtension;
uniform vec4 _deltaPos; // back to where the object was in the last frame
uniform vec4 _Time;     // 0: the air stands still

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
    vec3 air = _Time.x > 0.0 ? Breeze(Rest(i), _Time.x) : vec3(0.0);
    Swing(i, strand, bends, -_deltaPos.xyz, air, _DeltaTime);
}
