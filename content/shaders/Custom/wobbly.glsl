// A toy that jiggles around the place where something has hit it.
#define WOBBLE
uniform vec4 _hitPosition; // in the object's own space
uniform float _hitTime;    //= -100
uniform float _hitForce;
#include "toy"
