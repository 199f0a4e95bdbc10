// Draws quads (see Quad in Graphics.h). A shader that includes this file implements, in its FRAGMENT part,
//     vec4 Shade();  // the premultiplied colour, in sRGB
// and can use the inputs that are declared below.
#ifdef VERTEX
layout(location = 0) in vec3 corner0; // lower left, upper left, upper right, lower right
layout(location = 1) in vec3 corner1;
layout(location = 2) in vec3 corner2;
layout(location = 3) in vec3 corner3;
layout(location = 4) in vec4 part;
layout(location = 5) in vec4 lower;
layout(location = 6) in vec4 upper;
layout(location = 7) in vec4 quadShape;
layout(location = 8) in vec4 quadMore;
uniform mat4 toClip;
out vec2 quadPosition; // 0 … 1 from the quad's lower left
out vec2 uv;           // in the texture, unless the shader uses it otherwise
out vec4 color;        // not premultiplied
flat out vec4 shape;
flat out vec4 more;

void main()
{
    int corner = gl_VertexID; // triangle strip: lower left, upper left, lower right, upper right
    vec3 point = corner == 0 ? corner0 : corner == 1 ? corner1 : corner == 2 ? corner3 : corner2;
    quadPosition = vec2(corner >> 1, corner & 1);
    uv = part.xy + part.zw * quadPosition;
    color = (corner & 1) == 1 ? upper : lower;
    shape = quadShape;
    more = quadMore;
    gl_Position = toClip * vec4(point, 1.0);
#ifdef NARROWS // the quad narrows from shape.x to shape.y. Without this, its two triangles would distort the texture differently
    gl_Position /= (corner & 1) == 1 ? quadShape.y : quadShape.x;
#endif
}
#else
in vec2 quadPosition;
in vec2 uv;
in vec4 color;
flat in vec4 shape;
flat in vec4 more;
layout(location = 0) out vec4 result;
uniform sampler2D _MainTex;

vec4 Shade();

void main()
{
    vec4 shaded = Shade();
#ifdef LINEAR // the target stores linear light. Invert the final tone mapping, so that the finished image shows exactly these colours
    vec3 c = shaded.rgb / max(shaded.a, 0.001);
    c = c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878);
    c = mix(vec3(dot(c, vec3(0.2126, 0.7152, 0.0722))), c, 1.0 / 1.13);
    float light = max(max(c.r, c.g), max(c.b, 0.0001));
    if (light > 0.6)
        c *= (0.6 - 0.4 * log(1.0 - (min(light, 0.95) - 0.6) / 0.4)) / light;
    shaded.rgb = c * shaded.a;
#endif
    result = shaded;
}
#endif
