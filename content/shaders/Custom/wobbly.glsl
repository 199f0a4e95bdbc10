// Like model.glsl, but the object jiggles around the point where something has hit it.
#define WOBBLE
uniform vec4 _hitPosition; // in object space
uniform float _hitTime;    //= -100
uniform float _hitForce;
#include "model"
