// Strands that are held at their roots: they stay behind when those move, lean in the air, and swing back.
#include "QZ5Only/strands"

layout(std430) readonly buffer _VertexParent { int vertexParents[]; };
layout(std430) readonly buffer _InputForce { vec4 speedsBefore[]; };
layout(std430) writeonly buffer _OutputForce { vec4 speeds[]; };

uniform float _MaxAngle; // radians, at the tip

struct Strand {
    float stiffness, friction, pull, gravity;
    vec2 lengths; // least and most
    float size;   // metres: large things swing slowly
};

vec3 Root(int i)
{
    for (int step = 0; step < 64 && vertexParents[i] >= 0; ++step)
        i = vertexParents[i];
    return Rest(i);
}

// No further from its rest than its length and the largest angle allow.
vec3 Within(vec3 way, vec3 restWay, vec2 lengths, float most)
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

// `bends`: 0 at the root, 1 at the tip. `moved` is the way that it is taken along since the last frame.
void Swing(int i, Strand strand, float bends, vec3 moved, vec3 air, float frame)
{
    vec3 rest = Rest(i), held = Root(i), restWay = rest - held, place = placesBefore[i].xyz + moved;
    places[i] = vec4(rest, 1.0);
    speeds[i] = vec4(0.0);
    bool wasPutElsewhere = distance(placesBefore[i].xyz, rest) > 1.0 + 2.0 * strand.size;
    if (_initialize == 1 || wasPutElsewhere || bends < 0.02 || length(restWay) < 0.0001)
        return;
    if (frame <= 0.0) { // a pause
        places[i] = vec4(place, 1.0);
        speeds[i] = speedsBefore[i];
        return;
    }
    float time = min(frame, 0.05);
    vec3 objectSpeed = moved / frame;
    float spring = strand.stiffness * 1.5 / (max(strand.size, 0.01) * bends * bends);
    float friction = 2.0 * strand.friction * sqrt(spring);
    vec3 push = strand.pull * (air - objectSpeed) - vec3(0.0, 9.81 * strand.gravity, 0.0);

    // Looks ahead to the end of the frame: stiff parts stay calm however long that is.
    vec3 speed = speedsBefore[i].xyz - objectSpeed;
    speed = (speed + time * (push - spring * (place - rest))) / (1.0 + time * (friction + time * spring));
    vec3 next = held + Within(place + speed * time - held, restWay, strand.lengths, _MaxAngle * bends);
    places[i] = vec4(next, 1.0);
    speeds[i] = vec4(objectSpeed + (next - place) / time, 0.0);
}
