// Fresh paint, from a map of it. Its points are as large as coins, so borders are drawn anew: smooth ones, sharp between two colours.

uniform float _OnlyPaint; // 1: where nobody has painted, one sees what is below
uniform vec4 _BrightPaint; // the colour that shines, as screens show it, and how much: others are pale

vec3 Unmixed(vec4 paint) { return paint.rgb / max(paint.a, 0.01); }
float There(float alpha) { return clamp((alpha - 0.5) / max(fwidth(alpha), 0.02) + 0.5, 0.0, 1.0); }

float Brightness(vec3 color) // 0 … 1
{
    vec3 other = color - _BrightPaint.rgb;
    return _BrightPaint.a * step(dot(other, other), 0.01);
}
float Pale(float brightness) { return 0.1 * (1.0 - brightness); } // how white it is

#ifdef PLAIN
vec4 Paint(vec2 uv)
{
    vec4 paint = texture(_PaintMap, uv);
    vec3 color = Unmixed(paint);
    return vec4(mix(color, vec3(1.0), Pale(Brightness(color))), There(paint.a));
}
vec3 Thick(vec4 paint, vec2 uv) { return paint.rgb; }
float Relief(vec2 uv, float there) { return 0.0; }
#else

// Over 4 x 4 points, by four reads between them.
vec4 Smoothed(vec2 at, vec2 size)
{
    vec2 point = floor(at - 0.5) + 0.5, f = at - point, g = 1.0 - f;
    vec2 w0 = g * g * g / 6.0, w3 = f * f * f / 6.0, w1 = 2.0 / 3.0 - 0.5 * f * f * (2.0 - f);
    vec2 left = w0 + w1, right = 1.0 - left;
    vec2 from = (point - 1.0 + w1 / left) / size, to = (point + 1.0 + w3 / right) / size;
    return left.y * (left.x * texture(_PaintMap, from) + right.x * texture(_PaintMap, vec2(to.x, from.y))) +
           right.y * (left.x * texture(_PaintMap, vec2(from.x, to.y)) + right.x * texture(_PaintMap, to));
}

// A long highlight here and there, where the paint around its middle is the same.
float Glint(vec2 uv, vec3 color)
{
    vec2 cell = floor(uv * vec2(5.0, 6.0));
    vec2 random = fract(sin(vec2(dot(cell, vec2(12.9898, 78.233)), dot(cell, vec2(39.346, 11.135)))) * 43758.5453);
    vec2 middle = (cell + 0.3 + 0.4 * random) / vec2(5.0, 6.0), way = uv - middle;
    way.y += way.x * (random.x - 0.5) * 0.8;
    vec3 away = Unmixed(texture(_PaintMap, middle)) - color;
    float inside = 1.0 - length(way / vec2(0.032, 0.005));
    return clamp(inside / max(fwidth(inside), 0.001), 0.0, 1.0) * step(dot(away, away), 0.01);
}

// Broad stripes on the paint that shines: one sees at once how much of the floor it covers.
float Stripe(vec2 uv)
{
    float along = dot(uv, vec2(9.0, 5.8)), away = abs(fract(along) - 0.5) - 0.25;
    return 0.24 * clamp(away / max(fwidth(along), 0.001) + 0.5, 0.0, 1.0);
}

// What lies thick on a floor falls off towards its rim: deeper in colour on one side, and a line of light on the other.
vec3 Thick(vec4 paint, vec2 uv)
{
    vec3 right = dFdx(place), up = dFdy(place);
    vec2 uvRight = dFdx(uv), uvUp = dFdy(uv);
    vec3 along = right * uvUp.y - up * uvRight.y, across = up * uvRight.x - right * uvUp.x; // over the whole picture …
    float size = abs(uvRight.x * uvUp.y - uvRight.y * uvUp.x);
    vec2 far = 0.2 * size / vec2(length(along), length(across)); // … and so far are 0.2 m
    if (paint.a == 0.0)
        return paint.rgb;
    vec2 inwards = vec2(0.0);
    for (int i = 0; i < 8; ++i) {
        vec2 way = vec2(cos(float(i) * 0.785398), sin(float(i) * 0.785398));
        inwards += 0.38 * way * textureLod(_PaintMap, uv + way * far, 0.0).a;
    }
    vec3 slope = normalize(along) * inwards.x + normalize(across) * inwards.y;
    float steep = length(slope), sunny = dot(slope, toSun.xyz) / max(steep * length(toSun.xz), 0.001);
    vec3 color = paint.rgb * (1.0 - 0.4 * steep * smoothstep(-0.4, 0.8, sunny));
    float line = smoothstep(0.2, 0.3, steep) * smoothstep(0.65, 0.5, steep) * smoothstep(0.2, 0.5, -sunny);
    return mix(color, vec3(1.0), 0.85 * line);
}

// Paint has a rim: 1 where that faces the sun, -1 where it falls off into the shade, and where its shadow lies beside it.
float Relief(vec2 uv, float there)
{
    vec2 right = dFdx(place).xz, up = dFdy(place).xz, sun = 0.075 * normalize(toSun.xz);
    float size = right.x * up.y - right.y * up.x;
    vec2 far = vec2(sun.x * up.y - sun.y * up.x, right.x * sun.y - right.y * sun.x) / (abs(size) > 1e-9 ? size : 1.0);
    vec2 way = dFdx(uv) * far.x + dFdy(uv) * far.y;
    float before = texture(_PaintMap, uv + way).a, behind = texture(_PaintMap, uv - way).a;
    return there * smoothstep(0.5, 0.0, before) - smoothstep(0.5, 0.0, behind) * there - (1.0 - there) * smoothstep(0.5, 1.0, before);
}

// The colour, as screens show it, and how much of it there is.
vec4 Paint(vec2 uv)
{
    vec2 size = vec2(textureSize(_PaintMap, 0)), at = uv * size;
    vec4 smoothed = Smoothed(at, size);
    vec3 mixed = Unmixed(smoothed), color = mixed * 0.0001;
    float sum = 0.0001;
    for (int i = 0; i < 4; ++i) { // of the colours around, the one that it is most like
        vec4 near = texelFetch(_PaintMap, clamp(ivec2(at - 0.5) + ivec2(i & 1, i >> 1), ivec2(0), ivec2(size) - 1), 0);
        vec3 away = Unmixed(near) - mixed;
        float share = near.a * exp2(-120.0 * dot(away, away));
        color += Unmixed(near) * share;
        sum += share;
    }
    color /= sum;
    vec3 away = color - mixed;
    float border = max(smoothstep(0.9, 0.55, smoothed.a), smoothstep(0.004, 0.03, dot(away, away)));
    float bright = Brightness(color), white = max(max(Pale(bright), 0.5 * border), bright * max(Stripe(uv), 0.6 * Glint(uv, color)));
    return vec4(mix(color, vec3(1.0), white), There(smoothed.a));
}
#endif
