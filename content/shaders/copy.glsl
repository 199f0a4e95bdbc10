#version 300 es
// Copies a whole texture to the target.
#include "fullscreen"
#ifdef FRAGMENT
void main() { result = texture(_MainTex, uv); }
#endif
