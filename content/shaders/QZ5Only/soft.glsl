// Hair and leaves that bend and return without swinging.
#include "QZ5Only/strands"

uniform float _DeltaTime;
uniform float _Scale;     // size of the object, metres
uniform float _Extension; // largest distance that the softest parts move, relative to _Scale
uniform vec4 _Stiffness;  // how fast the softest (x) and the stiffest parts (y) return, per second

const float Lean = 2.5; // how far wind of 1 m/s bends the softest parts

// Moves vertex i. stiff: 0 … 1, where 1 does not move at all. The fourth component of its position is the time since it became visible.
void Follow(int i, float stiff)
{
    vec3 rest = RestPosition(i);
    float soft = (1.0 - stiff) * (1.0 - stiff);
    float time = _initialize == 1 ? 0.0 : oldPositions[i].w + _DeltaTime;
    vec3 air = Wind(_objectToWorld[3].xyz, time / max(sqrt(_Scale / 3.0), 1.0)); // large objects sway slowly
    float lean = Lean * smoothstep(0.0, 2.0, time);                              // grows slowly, because the object starts at rest
    vec3 position = rest + air * (lean * soft * _Scale / max(_Stiffness.x, 0.01));
    if (_initialize == 0)
        position = mix(position, oldPositions[i].xyz, exp(-mix(_Stiffness.x, _Stiffness.y, stiff) * _DeltaTime));
    vec3 away = position - rest;
    float far = length(away), most = _Extension * _Scale * soft;
    newPositions[i] = vec4(rest + away * (far > most ? most / far : 1.0), time);
}
