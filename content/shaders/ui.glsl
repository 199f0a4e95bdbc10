#version 300 es
// The user interface. Each kind of shape is a variant.
#include "quad"
#ifdef FRAGMENT

// Premultiplied colour.
vec4 Premultiplied(vec4 ink, float alpha) { return vec4(ink.rgb, 1.0) * (ink.a * alpha); }

#ifdef PLAIN
vec4 Shade() { return Premultiplied(color, 1.0); }
#endif

// For shapes, uv is the position relative to the centre, in canvas units.
float PixelsPerUnit() { return 1.0 / max(length(vec2(dFdx(uv.x), dFdy(uv.x))), 0.0001); }

// Distance to a box with round corners, negative inside. box: half its width, half its height, radius of the corners.
float BoxDistance(vec2 at, vec3 box)
{
    vec2 beyond = abs(at) - box.xy + box.z;
    return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - box.z;
}

#ifdef BOX
vec4 Shade()
{
    float outside = BoxDistance(uv, shape.xyz);
#ifdef LINE
    outside = max(outside, -outside - shape.w);
#endif
#ifdef SHADOW // has soft edges, and is not drawn below the shape that casts it, which may be semi-transparent
    float soft = clamp(0.5 - outside / (2.0 * shape.w), 0.0, 1.0);
    // Distance to the shape's face, and to the lower end of its lip.
    float above = min(BoxDistance(uv - more.xy, shape.xyz), BoxDistance(uv - more.xz, shape.xyz));
    return Premultiplied(color, soft * soft * (3.0 - 2.0 * soft) * clamp(1.5 + above * PixelsPerUnit(), 0.0, 1.0));
#else
    float pixels = PixelsPerUnit();
    float alpha = clamp(0.5 - outside * pixels, 0.0, 1.0);
#ifdef BELOW // the lip: only where the face does not cover it, plus half a pixel below the face's edge
    alpha *= clamp(1.5 + BoxDistance(uv - more.xy, shape.xyz) * pixels, 0.0, 1.0);
#endif
    return Premultiplied(color, alpha);
#endif
}
#endif

#ifdef RING // filled clockwise from the top, with a white rim. shape: outer radius, width, width of the rim, filled fraction
vec4 Shade()
{
    float middle = shape.x - shape.y * 0.5;
    float outside = abs(length(uv) - middle) - shape.y * 0.5;
    if (shape.w < 1.0) {
        float angle = shape.w * 6.2831853;
        float after = -uv.x, before = dot(uv, vec2(cos(angle), -sin(angle)));
        outside = max(outside, shape.w < 0.5 ? max(after, before) : min(after, before));
    }
    float pixels = PixelsPerUnit();
    float core = clamp(0.5 - (outside + shape.z) * pixels, 0.0, 1.0);
    return Premultiplied(vec4(mix(vec3(1.0), color.rgb, shape.z > 0.0 ? core : 1.0), color.a), clamp(0.5 - outside * pixels, 0.0, 1.0));
}
#endif

#ifdef LETTER // the texture stores the distance inside the outline. shape.x: its value at the letter's edge; shape.y: softness of the edge
vec4 Shade()
{
    float inside = texture(_MainTex, uv).r;
    float pixel = length(vec2(dFdx(uv.x), dFdy(uv.x))) * 2048.0 / 20.0;
    return Premultiplied(color, clamp((inside - shape.x) / max(max(pixel, shape.y), 0.001) + 0.5, 0.0, 1.0));
}
#endif

#ifdef PICTURE
vec4 Shade()
{
    vec2 at = (quadPosition - 0.5) * 2.0 * shape.xy;
    float pixels = 1.0 / max(length(vec2(dFdx(at.x), dFdy(at.x))), 0.0001);
    float alpha = shape.z > 0.0 ? clamp(0.5 - BoxDistance(at, shape.xyz) * pixels, 0.0, 1.0) : 1.0;
#ifdef DIAL
    alpha *= step(fract(atan(at.x, at.y) / 6.2831853), shape.w);
#endif
    return texture(_MainTex, uv) * color * vec4(color.aaa, 1.0) * alpha;
}
#endif

#ifdef RAYS
vec4 Shade()
{
    float turn = atan(uv.y, uv.x) / 6.2831853 * 14.0 + 0.5; // 14 rays, of which one points straight up
    float edge = abs(fract(turn) - 0.5) - 0.25;
    float pixel = 14.0 / 6.2831853 * length(vec2(dFdx(uv.x), dFdy(uv.x))) / max(length(uv), 1.0);
    return Premultiplied(vec4(mix(color.rgb, vec3(1.0), 0.06 * clamp(0.5 + edge / pixel, 0.0, 1.0)), color.a), 1.0);
}
#endif
#endif
