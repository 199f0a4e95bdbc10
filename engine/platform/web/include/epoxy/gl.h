#pragma once
// OpenGL through the page's WebGL: page.js links glDrawArrays to WebGL's drawArrays, and so on. WebGL has no compute shaders, so their
// functions are only declared.
#include <GLES3/gl32.h>
#define epoxy_gl_version() 30
inline void glShaderStorageBlockBinding(GLuint, GLuint, GLuint) {}
