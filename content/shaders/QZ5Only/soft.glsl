// What bends and comes back without swinging.
#include "QZ5Only/strands"

uniform float _DeltaTime;
uniform float _Scale;     // metres
uniform float _Extension; // how far the softest parts may go, in sizes of the whole
uniform vec4 _Stiffness;  // of the softest and of the stiffest parts: how quickly they come back

const float Lean = 2.5; // in a breeze of 1 m/s

// The place's fourth number is the time since it was first seen.
void Follow(int i, float stiff) // 0 … 1: does not move at all
{
    vec3 rest = Rest(i);
    float soft = (1.0 - stiff) * (1.0 - stiff);
    float time = _initialize == 1 ? 0.0 : placesBefore[i].w + _DeltaTime;
    vec3 air = Breeze(_objectToWorld[3].xyz, time / max(sqrt(_Scale / 3.0), 1.0)); // large things sway slowly
    float lean = Lean * smoothstep(0.0, 2.0, time);                               // nobody sees that it stood at rest before
    vec3 place = rest + air * (lean * soft * _Scale / max(_Stiffness.x, 0.01));
    if (_initialize == 0)
        place = mix(place, placesBefore[i].xyz, exp(-mix(_Stiffness.x, _Stiffness.y, stiff) * _DeltaTime));
    vec3 away = place - rest;
    float far = length(away), most = _Extension * _Scale * soft;
    places[i] = vec4(rest + away * (far > most ? most / far : 1.0), time);
}
