#pragma once
// The page's WebGL: what links here as glDrawArrays becomes a call of its drawArrays. It has no compute shaders; they are only declared.
#include <GLES3/gl32.h>
#define epoxy_gl_version() 30
inline void glShaderStorageBlockBinding(GLuint, GLuint, GLuint) {}
