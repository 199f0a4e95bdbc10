// What all drawing in the level knows: the view, the light, the haze.
layout(std140) uniform Stage {
    mat4 worldToClip;
    mat4 toShadow;     // from the world to the sun's picture, 0 … 1
    vec4 eye;          // w: seconds since the level began
    vec4 toSun;        // w: how far along the normal a shadow is looked up, metres
    vec4 sun;
    vec4 sky;          // light from above; w: how bright apes' edges are
    vec4 ground;       // and from below
    vec4 haze;         // w: at most
    vec4 hazeFrom;     // metres, per metre
    vec4 canopyX;      // from x, z and 1 to a place in the canopy's picture; w: how much light it keeps off
    vec4 canopyZ;
    vec4 lampPlace[4]; // w: 1 / range
    vec4 lampLight[4];
};

float Luma(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

vec3 Haze(vec3 color, vec3 place)
{
    float thickness = (distance(place, eye.xyz) - hazeFrom.x) * hazeFrom.y;
    return mix(color, haze.rgb, clamp(thickness, 0.0, haze.w));
}

// Highlights are softened, not cut, and keep their hue.
vec3 Tone(vec3 c)
{
    float light = max(max(c.r, c.g), max(c.b, 0.0001));
    if (light > 0.6)
        c *= (0.6 + 0.4 * (1.0 - exp((0.6 - light) / 0.4))) / light;
    return max(mix(vec3(Luma(c)), c, 1.13), 0.0);
}

vec3 ToScreen(vec3 c)
{
    c = clamp(c, 0.0, 1.0);
    vec3 root = sqrt(c), fourth = sqrt(root), eighth = sqrt(fourth);
    return clamp(0.662002687 * root + 0.684122060 * fourth - 0.323583601 * eighth - 0.0225411470 * c, 0.0, 1.0);
}

vec3 FromScreen(vec3 c) { return c * (c * (c * 0.305306011 + 0.682171111) + 0.012522878); }
