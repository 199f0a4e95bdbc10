// Fresh paint on a surface. Each colour is a thick puddle with a round, shiny rim. Where two colours meet, there is a furrow between them.

uniform float _OnlyPaint;  // above 0: unpainted parts are not drawn, so that the surface below shows
uniform float _IsPage;     // 1: unpainted parts show a picture to colour in
uniform vec4 _BrightPaint; // this colour (sRGB) is bright, all others are pale. w: how bright, 0 … 1

float Brightness(vec3 color) // 0 … 1
{
    vec3 other = color - _BrightPaint.rgb;
    return _BrightPaint.a * step(dot(other, other), 0.01);
}

#ifdef PLAIN
// The paint's colour in sRGB, and how much of it covers this point.
vec4 Paint(vec2 uv)
{
    vec4 paint = texture(_PaintMap, uv);
    vec3 color = paint.rgb / max(paint.a, 0.01);
    float covered = clamp((paint.a - 0.5) / max(fwidth(paint.a), 0.02) + 0.5, 0.0, 1.0);
    return vec4(mix(color, vec3(1.0), 0.1 * (1.0 - Brightness(color))), covered);
}
float PaintShadow(float covered) { return 0.0; }
#else
uniform sampler2D _PaintShares; // share of each colour, at an eighth of the paint map's resolution
uniform vec4 _Paint1;           // the colours, in the order of the shares
uniform vec4 _Paint2;
uniform vec4 _Paint3;
uniform vec4 _Paint4;

vec3 paintBulge = vec3(0.0); // added to the surface's normal, because the paint is thick
float paintShadow = 0.0;     // strength of the shadow that the paint casts beside itself

float Largest(vec4 shares) { return max(max(shares.x, shares.y), max(shares.z, shares.w)); }

// Smooth interpolation of 4 × 4 pixels. Reads between them, so four reads are enough.
vec4 Shares(vec2 uv)
{
    vec2 size = vec2(textureSize(_PaintShares, 0)), at = uv * size;
    vec2 point = floor(at - 0.5) + 0.5, f = at - point, g = 1.0 - f;
    vec2 w0 = g * g * g / 6.0, w3 = f * f * f / 6.0, w1 = 2.0 / 3.0 - 0.5 * f * f * (2.0 - f);
    vec2 left = w0 + w1, right = 1.0 - left;
    vec2 from = (point - 1.0 + w1 / left) / size, to = (point + 1.0 + w3 / right) / size;
    return left.y * (left.x * texture(_PaintShares, from) + right.x * texture(_PaintShares, vec2(to.x, from.y))) +
           right.y * (left.x * texture(_PaintShares, vec2(from.x, to.y)) + right.x * texture(_PaintShares, to));
}

// A pattern of small crowns on the bright paint, so that players see at once whose it is and how much of the floor it covers.
float Crowns(vec2 metres)
{
    float row = floor(metres.y / 1.2);
    vec2 at = vec2(fract(metres.x / 1.7 + 0.5 * mod(row, 2.0)) * 1.7 - 0.85, fract(metres.y / 1.2) * 1.2 - 0.6) / 0.56;
    float side = abs(at.x), top = 0.02 + 0.42 * abs(2.0 * fract(2.0 * side) - 1.0);
    float inside = min(0.7 * (top - at.y), min(at.y + 0.45, 0.5 - 0.12 * (0.4 - at.y) - side));
    inside = max(inside, 0.11 - min(length(at - vec2(0.0, 0.46)), length(vec2(side, at.y) - vec2(0.46, 0.46))));
    return smoothstep(-0.02, 0.1, inside);
}

float Ring(vec2 at, vec2 radii) // approximate distance to an ellipse around the origin, negative inside
{
    float far = length(at / radii);
    return length(at) * (1.0 - 1.0 / max(far, 0.01));
}

// Lines of a page from a colouring book, 15 × 9.6 m: a face in a frame.
float Sketch(vec2 uv)
{
    vec2 at = (uv - 0.5) * vec2(15.0, -9.6), mirrored = vec2(abs(at.x), at.y);
    float head = Ring(at - vec2(0.0, 0.1), vec2(3.5, 3.3));
    float ear = min(abs(Ring(mirrored - vec2(4.15, 0.5), vec2(1.2))), abs(Ring(mirrored - vec2(4.25, 0.5), vec2(0.7))));
    float face = min(Ring(mirrored - vec2(1.05, 0.75), vec2(1.2, 1.3)), Ring(at - vec2(0.0, -1.1), vec2(2.5, 1.45)));
    float eye = abs(Ring(mirrored - vec2(0.95, 0.7), vec2(0.42, 0.55)));
    float mouth = abs(Ring(at - vec2(0.0, -0.75), vec2(1.5, 1.2))) + max(0.0, at.y + 1.25);
    vec2 corner = abs(at) - vec2(5.9, 3.2);
    float frame = abs(length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - 1.1);
    float away = min(min(min(abs(head), abs(face)), min(eye, mouth)), min(frame, head > 0.0 ? ear : 9.0));
    return clamp((0.07 - away) / max(fwidth(at.x) + fwidth(at.y), 0.001) + 0.5, 0.0, 1.0);
}

// The paint's colour in sRGB, and how much of it covers this point.
vec4 Paint(vec2 uv)
{
    vec2 metres = worldPosition.xz;
    vec2 flows = vec2(sin(metres.y * 4.1 + 1.6 * sin(metres.x * 2.3)), sin(metres.x * 4.7 + 1.6 * sin(metres.y * 2.9)));
    vec4 shares = Shares(uv + 0.003 * flows);
    float most = Largest(shares), bare = 1.0 - dot(shares, vec4(1.0));
    vec4 first = step(most, shares), others = shares * (1.0 - first);
    float second = Largest(others);
    vec4 next = step(second, others) * (1.0 - first);
    vec4 right = dFdx(shares), up = dFdy(shares);
    vec4 across = first - (bare > second ? vec4(-1.0) : next); // minus the colour, or the bare floor, on the other side of the rim
    vec2 steep = vec2(dot(right, across), dot(up, across));    // change to the next pixel on the right and above
    float width = max(abs(steep.x) + abs(steep.y), 0.001), inside = most - max(second, bare);

    vec3 toRight = dFdx(worldPosition), toUp = dFdy(worldPosition), away = cross(toRight, toUp);
    vec3 uphill = (cross(toUp, away) * steep.x + cross(away, toRight) * steep.y) / max(dot(away, away), 1e-12);
    float low = 1.0 - clamp(inside / 0.9, 0.0, 1.0);
    paintBulge = -0.17 * low / sqrt(1.05 - low * low) * uphill;
    float faces = dot(paintBulge, normalize(toSun.xyz * vec3(1.0, 0.0, 1.0))); // above 0: the rim faces the sun
    paintBulge.xz += 0.07 * flows;

    mat4x3 colors = mat4x3(_Paint1.rgb, _Paint2.rgb, _Paint3.rgb, _Paint4.rgb);
    vec3 color = colors * first;
    float bright = Brightness(color);
    color = mix(colors * next, color, bare > second ? 1.0 : clamp((most - second) / width + 0.5, 0.0, 1.0));
    color *= mix(vec3(1.0), color * 0.9, clamp(-1.6 * faces, 0.0, 1.0)); // deeper colour where the rim faces away from the sun
    float crown = bright * Crowns(metres) * smoothstep(0.75, 1.0, inside);
    paintBulge -= 0.05 * (cross(toUp, away) * dFdx(crown) + cross(away, toRight) * dFdy(crown)) / max(dot(away, away), 1e-12);
    color = mix(color, vec3(1.0), 0.3 * crown);
    vec3 toEye = normalize(eye.xyz - worldPosition);
    float mirrors = dot(normalize(normalize(worldNormal) + paintBulge), normalize(toSun.xyz + toEye));
    color = mix(color, vec3(1.0), 0.9 * smoothstep(0.97, 0.985, mirrors) + 0.15 * smoothstep(0.85, 0.97, mirrors));
    paintShadow = smoothstep(-0.9, -0.1, inside) * clamp(0.5 + dot(uphill, toSun.xyz) * 0.3, 0.0, 1.0);
    float covered = clamp((most - bare) / width + 0.5, 0.0, 1.0);
    paintBulge *= covered;
    float drawn = 0.75 * _IsPage * Sketch(uv) * (1.0 - covered);
    return vec4(mix(color, vec3(0.62, 0.52, 0.5), drawn / max(covered + drawn, 0.001)), covered + drawn);
}
// Shadow of the paint on the bare floor beside it.
float PaintShadow(float covered) { return paintShadow * (1.0 - covered); }
#endif
