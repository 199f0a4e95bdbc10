// Patterns of two colours: 0 is the first colour, 1 the second. On flat shapes, _Size is in metres, before the shape is deformed. On round
// shapes, it is the number of stripes around the shape.

// An edge one pixel wide. The distance is positive inside the shape.
float SoftEdge(float distanceToEdge)
{
    return clamp(distanceToEdge / max(fwidth(distanceToEdge), 0.000001) + 0.5, 0.0, 1.0);
}

// The position on the surface, projected along the axis that the surface faces most.
vec2 FlatPosition()
{
    vec3 n = abs(restNormal);
    return n.y > max(n.x, n.z) ? restPosition.xz : n.x > n.z ? restPosition.zy : restPosition.xy;
}

float Noise(vec2 p)
{
    vec2 cell = floor(p), f = p - cell;
    f = f * f * (3.0 - 2.0 * f);
    vec4 x = fract((cell.x + vec4(0.0, 1.0, 0.0, 1.0)) * 0.1031), y = fract((cell.y + vec4(0.0, 0.0, 1.0, 1.0)) * 0.1031);
    vec4 shuffled = x * (y + 33.33) + y * (x + 33.33) + x * (x + 33.33);
    // Must be exactly the same in all cells that share a corner, or water shows cracks.
    vec4 corners = fract((x + y + 2.0 * shuffled) * (x + shuffled));
    return mix(mix(corners.x, corners.y, f.x), mix(corners.z, corners.w, f.x), f.y);
}

#ifdef WATER
// Scales how far the waves move, not how fast time passes. Otherwise they would jump whenever the value changes.
uniform float _Speed; //= 1

float Waves(vec2 p) { return Noise(p + 0.7 * _Speed * vec2(Noise(p * 1.7 + eye.w * 0.25), Noise(p * 1.7 + 9.0 - eye.w * 0.2))); }

// Short bright strokes that drift over the water, thickest in their middle.
float Foam()
{
    vec2 p = FlatPosition() / max(_Size, 0.0001);
    p *= 0.55;
    float height = Waves(p + 4.0);
    float slope = fwidth(height) / max(fwidth(p.x) + fwidth(p.y), 0.000001);
    float line = abs(height - 0.5) / max(slope, 0.15); // the same width on steep and on flat waves
    float thick = 0.07 * smoothstep(0.5, 0.9, Noise(p * 1.9 + eye.w * 0.05));
    return 0.75 * clamp((thick - line) / 0.02, 0.0, 1.0);
}
#endif

#if defined(TILES) || defined(PLANKS) || defined(BRICKS)
#define PIECES
// Tiles, bricks and planks with worn edges. x: the piece's tone, 0 … 1. y: brightness at this point: edges on one side are brighter, as in
// sunlight, and gaps are darker.
vec2 Pieces()
{
#if defined(PLANKS)
    const float wide = 5.0, next = 0.618; // length of a piece in heights; shift from row to row in pieces
#elif defined(BRICKS)
    const float wide = 2.0, next = 0.5;
#else
    const float wide = 1.0, next = 0.5;
#endif
    vec2 t = FlatPosition() / max(_Size, 0.0001);
    float row = floor(t.y), along = t.x / wide + fract(row * next), piece = floor(along);
    float tone = fract(sin(row * 12.99 + piece * 78.23) * 43758.5);
#ifdef PLAIN
    return vec2(tone, 1.0);
#else
    vec2 from = vec2((along - piece - 0.5) * wide, t.y - row - 0.5), way = max(abs(from) - vec2(0.5 * wide, 0.5) + 0.17, 0.0);
    float far = length(way), pixel = fwidth(t.x) + fwidth(t.y);
    float slope = smoothstep(0.04, 0.15, far) * dot(way * sign(from), vec2(-0.4, 0.7));
    float gap = smoothstep(0.145, 0.165 + pixel, far);
    return vec2(tone, 1.0 + slope - 0.2 * gap);
#endif
}
#endif

#ifdef LIGHT_SHAPE
// A beam that starts at the upper edge of a rectangle, widens downwards and fades out. _Size: width at its start, as a fraction of its end.
float Beam()
{
    float across = abs(2.0 * vertexUv.x - 1.0) / mix(1.0, _Size, vertexUv.y), inside = max(1.0 - across * across, 0.0);
    return inside * (0.6 + 0.4 * inside) * smoothstep(-0.15, 0.9, vertexUv.y);
}

// _Size rays on a round flat shape, from its centre outwards.
float Rays()
{
    vec2 p = 2.0 * vertexUv - 1.0;
    float far = length(p), wave = 0.5 + 0.5 * cos(atan(p.y, p.x) * _Size);
    return smoothstep(0.0, 0.9, 1.0 - far) * mix(1.0, wave * wave, smoothstep(0.05, 0.45, far));
}

// A strip of light along y of a flat shape. Bright lines at its sides show where it ends.
float Side() { return 1.0 - smoothstep(0.0, 0.09, abs(abs(2.0 * vertexUv.x - 1.0) - 0.9)); }
float Lane()
{
    float aside = abs(2.0 * vertexUv.x - 1.0);
    return max(mix(0.7, 0.95, aside * aside) * smoothstep(0.0, 0.1, 1.0 - aside), 0.9 * Side()) * smoothstep(0.0, 0.16, vertexUv.y) * smoothstep(0.0, 0.07, 1.0 - vertexUv.y);
}

// Opacity of the light at this point.
float LightOpacity()
{
#if defined(BEAM)
    return Beam();
#elif defined(RAYS)
    return Rays();
#else
    return Lane();
#endif
}
#endif

// Share of the second colour at this point.
float Pattern()
{
    float size = max(_Size, 0.0001);
#if defined(STRIPES)
    float t = vertexLook.y >= 0.0 ? vertexLook.y * size : FlatPosition().x / size * 0.5;
    float f = fract(t);
    return SoftEdge(0.25 - abs(f - 0.5));
#elif defined(DOTS)
    vec2 t = FlatPosition() / size;
    t.x += 0.5 * mod(floor(t.y), 2.0);
    return SoftEdge(0.28 - length(fract(t) - 0.5));
#elif defined(RINGS)
    return SoftEdge(0.25 - abs(fract(length(restPosition.xz) / size * 0.5) - 0.5));
#elif defined(GRAIN)
    return Noise(FlatPosition() / size * 3.0) * 0.6 + Noise(FlatPosition() / size * 17.0) * 0.4;
#elif defined(WATER)
    return smoothstep(0.35, 0.65, Waves(FlatPosition() / size));
#elif defined(BEAM) || defined(RAYS)
    return 0.0;
#elif defined(LANE)
    return Side();
#elif defined(FADE)
    return clamp(vertexLook.w / size, 0.0, 1.0);
#else
    return 0.0;
#endif
}
