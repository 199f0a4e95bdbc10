// The surface of large felt toys. Short fibres lie in all directions, stand out at the rim and blur the border between light and shade.

// Smooth random numbers, 0 … 1, and their gradient.
vec4 NoiseAndGradient(vec3 p)
{
    vec3 cell = floor(p), f = p - cell;
    vec3 s = f * f * (3.0 - 2.0 * f), ds = 6.0 * f * (1.0 - f);
    vec4 x = fract((cell.x + vec4(0.0, 1.0, 0.0, 1.0)) * 0.1031), y = fract((cell.y + vec4(0.0, 0.0, 1.0, 1.0)) * 0.1030);
    vec2 z = fract((cell.z + vec2(0.0, 1.0)) * 0.0973);
    vec4 near = x * (y + 33.33) + y * (z.x + 33.33) + z.x * (x + 33.33), far = x * (y + 33.33) + y * (z.y + 33.33) + z.y * (x + 33.33);
    near = fract((x + y + 2.0 * near) * (z.x + near));
    far = fract((x + y + 2.0 * far) * (z.y + far));
    vec4 layer = mix(near, far, s.z), across = far - near;
    vec2 row = mix(layer.xz, layer.yw, s.x);
    vec3 rise = vec3(mix(layer.y - layer.x, layer.w - layer.z, s.y), row.y - row.x,
                     mix(mix(across.x, across.y, s.x), mix(across.z, across.w, s.x), s.y));
    return vec4(mix(row.x, row.y, s.y), rise * ds);
}

// Adds fine fibres and a sheen to the albedo. Both keep the material's own colour, so that the object stays as easy to recognise.
vec3 Felt(vec3 albedo, inout vec3 normal)
{
    vec3 p = restPosition / max(_Felt, 0.0001), toEye = normalize(eye.xyz - worldPosition);
    float seen = clamp(1.6 - 1.6 * length(fwidth(p)), 0.0, 1.0); // at a distance, single fibres are invisible
    float fibre = 0.5;
    float sheen = max(dot(normal, normalize(toSun.xyz + toEye)), 0.0);
    sheen *= sheen * sheen;
    if (seen > 0.0) {
        vec4 fibres = NoiseAndGradient(p * vec3(1.6, 0.6, 1.6));
        fibre = mix(0.5, fibres.x, seen);
        normal = normalize(normal + 0.1 * seen * fibres.yzw);
    }
    float edge = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);
    return albedo * (0.82 + 0.24 * fibre + 0.2 * sheen * sheen + edge * edge * (0.2 + 0.5 * fibre));
}
