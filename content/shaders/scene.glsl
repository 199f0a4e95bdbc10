// Shared by all shaders of the level: view, light, haze and colour conversions. The block must match SceneBlock in SceneRenderer.h.
layout(std140) uniform Scene {
    mat4 worldToClip;
    mat4 toShadow; // from world space to the shadow map, 0 … 1
    vec4 eye;      // the camera's position; w: seconds since the level began
    vec4 toSun;    // direction towards the sun; w: metres along the normal from a surface to the point whose shadow is looked up
    vec4 sun;
    vec4 sky;          // light from above; w: brightness of the rim light on apes
    vec4 ground;       // light from below
    vec4 haze;         // w: its largest share of a colour
    vec4 hazeFrom;     // x: metres from the camera where haze begins; y: growth of its share per metre
    vec4 canopyX;      // dot product with (x, z, 1): x in the canopy's texture; w: how dark its shadow is
    vec4 canopyZ;      // the same for y in the texture
    vec4 lampPlace[4]; // w: 1 / range
    vec4 lampLight[4];
};

// Brightness of a linear colour.
float Luminance(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

vec3 Haze(vec3 color, vec3 position)
{
    float thickness = (distance(position, eye.xyz) - hazeFrom.x) * hazeFrom.y;
    return mix(color, haze.rgb, clamp(thickness, 0.0, haze.w));
}

// Tone mapping. Compresses highlights instead of clipping them, and keeps their hue. quad.glsl contains the inverse.
vec3 ToneMap(vec3 c)
{
    float light = max(max(c.r, c.g), max(c.b, 0.0001));
    if (light > 0.6)
        c *= (0.6 + 0.4 * (1.0 - exp((0.6 - light) / 0.4))) / light;
    return max(mix(vec3(Luminance(c)), c, 1.13), 0.0);
}

// Linear light to sRGB.
vec3 ToSrgb(vec3 c)
{
    c = clamp(c, 0.0, 1.0);
    vec3 root = sqrt(c), fourth = sqrt(root), eighth = sqrt(fourth);
    return clamp(0.662002687 * root + 0.684122060 * fourth - 0.323583601 * eighth - 0.0225411470 * c, 0.0, 1.0);
}

// sRGB to linear light.
vec3 ToLinear(vec3 c) { return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878); }
