// Hair and leaves: held at its root, each strand stays behind when that moves, leans in the air, and swings back.
layout(local_size_x = 64) in;

layout(std430) readonly buffer _VertexPos { float vertexPlaces[]; }; // at rest, in the object's space
layout(std430) readonly buffer _VertexUV { vec2 vertexUvs[]; };      // y: 0 at the root, 1 at the tip
layout(std430) readonly buffer _VertexParent { int vertexParents[]; };
layout(std430) readonly buffer _FurProperties { float properties[]; }; // stiffness, friction, pull, gravity, least and most length
layout(std430) readonly buffer _Input { vec4 placesBefore[]; };         // in the world
layout(std430) readonly buffer _InputForce { vec4 speedsBefore[]; };
layout(std430) writeonly buffer _Output { vec4 places[]; };
layout(std430) writeonly buffer _OutputForce { vec4 speeds[]; };

uniform int _initialize;
uniform int _VertexCount;
uniform float _minDistanceToRoot; // the part of a strand that does not bend
uniform float _DeltaTime;
uniform float _MaxAngle; // radians, at the tip
uniform float _Scale;    // metres: large things swing slowly
uniform vec4 _StiffnessFrictionPull;
uniform vec4 _GravityExtension;
uniform vec4 _deltaPos; // back to where the object was in the last frame
uniform vec4 _Time;
uniform mat4 _objectToWorld;

vec3 Rest(int i)
{
    return (_objectToWorld * vec4(vertexPlaces[3 * i], vertexPlaces[3 * i + 1], vertexPlaces[3 * i + 2], 1.0)).xyz;
}

vec3 Breeze(vec3 at) // metres a second
{
    float wave = _Time.x * 1.1 + dot(at, vec3(0.5, 0.2, 0.4));
    return vec3(0.3, 0.05, 0.15) * (0.4 + sin(wave) + 0.4 * sin(2.7 * wave));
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

void main()
{
    int i = int(gl_GlobalInvocationID.x);
    if (i >= _VertexCount)
        return;
    int root = i;
    for (int step = 0; step < 64 && vertexParents[root] >= 0; ++step)
        root = vertexParents[root];
    vec3 rest = Rest(i), held = Rest(root), restWay = rest - held;
    float bends = clamp((vertexUvs[i].y - _minDistanceToRoot) / max(1.0 - _minDistanceToRoot, 0.001), 0.0, 1.0);

    places[i] = vec4(rest, 1.0);
    speeds[i] = vec4(0.0);
    bool wasPutElsewhere = dot(_deltaPos.xyz, _deltaPos.xyz) > 1.0;
    if (_initialize == 1 || wasPutElsewhere || bends < 0.02 || length(restWay) < 0.0001)
        return;

    vec3 place = placesBefore[i].xyz - _deltaPos.xyz;
    if (_DeltaTime <= 0.0) { // a pause
        places[i] = vec4(place, 1.0);
        speeds[i] = speedsBefore[i];
        return;
    }
    int own = 6 * i;
    float time = min(_DeltaTime, 0.05);
    vec3 objectSpeed = -_deltaPos.xyz / _DeltaTime;
    float spring = _StiffnessFrictionPull.x * properties[own] * 1.5 / (max(_Scale, 0.01) * bends * bends);
    float friction = 2.0 * _StiffnessFrictionPull.y * properties[own + 1] * sqrt(spring);
    vec3 push = _StiffnessFrictionPull.z * properties[own + 2] * (Breeze(rest) - objectSpeed);
    push.y -= 9.81 * _GravityExtension.x * properties[own + 3];

    // Looks ahead to the end of the frame: stiff parts stay calm however long that is.
    vec3 speed = speedsBefore[i].xyz - objectSpeed;
    speed = (speed + time * (push - spring * (place - rest))) / (1.0 + time * (friction + time * spring));
    vec2 lengths = _GravityExtension.yz * vec2(properties[own + 4], properties[own + 5]);
    vec3 next = held + Within(place + speed * time - held, restWay, lengths, _MaxAngle * bends);
    places[i] = vec4(next, 1.0);
    speeds[i] = vec4(objectSpeed + (next - place) / time, 0.0);
}
