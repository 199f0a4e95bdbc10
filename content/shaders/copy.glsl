#version 300 es
// A whole picture onto another.
#include "whole"
#ifdef FRAGMENT
void main() { result = texture(_MainTex, uv); }
#endif
