// Draws one triangle that covers the whole target, for shaders that process each pixel.
#ifdef VERTEX
out vec2 uv;
void main()
{
    uv = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
    gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0);
}
#else
in vec2 uv;
layout(location = 0) out vec4 result;
uniform sampler2D _MainTex;
#endif
