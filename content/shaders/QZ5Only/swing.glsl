// Strands that are fixed at their roots. They lag behind when the roots move, bend in the wind and swing back.
#include "QZ5Only/strands"

layout(std430) readonly buffer _VertexParent { int vertexParents[]; };
layout(std430) readonly buffer _InputForce { vec4 oldSpeeds[]; };
layout(std430) writeonly buffer _OutputForce { vec4 newSpeeds[]; };

uniform float _MaxAngle; // largest angle between a strand's tip and its rest pose, radians

struct Strand {
    float stiffness, friction, pull, gravity;
    vec2 lengths; // shortest and longest, relative to the length at rest
    float size;   // of the object, metres: large objects swing slowly
};

// Position of the root of the vertex's strand.
vec3 RootPosition(int i)
{
    for (int step = 0; step < 64 && vertexParents[i] >= 0; ++step)
        i = vertexParents[i];
    return RestPosition(i);
}

// Limits the vector from a strand's root to a vertex: its length, and its angle to the vector at rest. most: largest angle, radians.
vec3 Limited(vec3 way, vec3 restWay, vec2 lengths, float most)
{
    float restLength = length(restWay), far = clamp(length(way), lengths.x * restLength, lengths.y * restLength);
    vec3 along = restWay / restLength;
    float ahead = dot(way, along);
    vec3 aside = way - along * ahead;
    float width = length(aside);
    if (width < 0.000001)
        return along * far;
    float angle = min(atan(width, ahead), most);
    return far * (along * cos(angle) + aside * (sin(angle) / width));
}

// Moves vertex i. bends: 0 at the root, 1 at the tip. moved: how far the object carried the vertex since the last frame. air: speed of the
// wind. frame: seconds.
void Swing(int i, Strand strand, float bends, vec3 moved, vec3 air, float frame)
{
    vec3 rest = RestPosition(i), root = RootPosition(i), restWay = rest - root, position = oldPositions[i].xyz + moved;
    newPositions[i] = vec4(rest, 1.0);
    newSpeeds[i] = vec4(0.0);
    bool wasPutElsewhere = distance(oldPositions[i].xyz, rest) > 1.0 + 2.0 * strand.size;
    if (_initialize == 1 || wasPutElsewhere || bends < 0.02 || length(restWay) < 0.0001)
        return;
    if (frame <= 0.0) { // the game is paused
        newPositions[i] = vec4(position, 1.0);
        newSpeeds[i] = oldSpeeds[i];
        return;
    }
    float time = min(frame, 0.05);
    vec3 objectSpeed = moved / frame;
    float spring = strand.stiffness * 1.5 / (max(strand.size, 0.01) * bends * bends);
    float friction = 2.0 * strand.friction * sqrt(spring);
    vec3 push = strand.pull * (air - objectSpeed) - vec3(0.0, 9.81 * strand.gravity, 0.0);

    // Implicit integration: uses the forces at the end of the frame, so that stiff parts don't oscillate in long frames.
    vec3 speed = oldSpeeds[i].xyz - objectSpeed;
    speed = (speed + time * (push - spring * (position - rest))) / (1.0 + time * (friction + time * spring));
    vec3 next = root + Limited(position + speed * time - root, restWay, strand.lengths, _MaxAngle * bends);
    newPositions[i] = vec4(next, 1.0);
    newSpeeds[i] = vec4(objectSpeed + (next - position) / time, 0.0);
}
