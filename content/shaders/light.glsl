// Lights a surface with the sun, the sky, the ground and lamps.
#ifdef PLAIN
uniform highp sampler2DShadow shadow; // shadow map: the depth of the first surface seen from the sun

// Fraction of the sunlight that arrives at a position in the shadow map.
float ShadowMapLight(vec3 at)
{
    // Clamped, so that positions behind the map's range are not always in shadow.
    return texture(shadow, vec3(at.xy, min(at.z - 0.0015, 1.0)));
}
#else
uniform sampler2D shadow; // shadow map: e^(40 z) and its square, blurred

// Fraction of the sunlight that arrives at a position in the shadow map.
float ShadowMapLight(vec3 at)
{
    vec2 moments = texture(shadow, at.xy).rg;
    float here = exp(40.0 * clamp(at.z, 0.0, 1.0));
    float variance = max(moments.y - moments.x * moments.x, 0.0002 * moments.x * moments.x);
    float behind = here - moments.x;
    float lit = behind <= 0.0 ? 1.0 : variance / (variance + behind * behind);
    // The further an object is from the surface, the lighter is its shadow. Otherwise the shadows of flying objects look like stains.
    float thing = (moments.x / here - lit) / max(1.0 - lit, 0.05); // ignores the lit surface that the blur mixes into the shadow's edge
    float near = sqrt(sqrt(clamp(thing, 0.0, 1.0)));
    return mix(1.0, clamp((lit - 0.22) / 0.78, 0.0, 1.0), 0.45 + 0.55 * near);
}
#endif

#ifdef CANOPY
uniform sampler2D canopy; // white where sunlight passes

// Factor for the sunlight below leaves or ropes high above the level, which sway a little. It exceeds 1 between their shadows, so that the
// level does not get darker as a whole.
float CanopyLight(vec3 worldPosition)
{
    vec3 below = vec3(worldPosition.xz - toSun.xz / toSun.y * worldPosition.y, 1.0);
    vec2 at = vec2(dot(canopyX.xyz, below), dot(canopyZ.xyz, below));
    at += 0.004 * sin(eye.w * vec2(0.9, 0.7) + at.yx * 9.0);
    vec2 aside = abs(at - 0.5);
    return 1.0 + canopyX.w * (texture(canopy, at).r - 0.8) * smoothstep(0.0, 0.1, 0.5 - max(aside.x, aside.y));
}
#endif

// Fraction of the sunlight that arrives at the surface. Shadows fade out towards the edges of the shadow map.
float Shadow(vec3 worldPosition, vec3 normal)
{
    vec3 at = (toShadow * vec4(worldPosition + normal * toSun.w, 1.0)).xyz;
    vec2 rim = abs(at.xy - 0.5) * 2.0;
    float lit = max(ShadowMapLight(at), smoothstep(0.92, 1.0, max(rim.x, rim.y)));
#ifdef CANOPY
    lit *= CanopyLight(worldPosition);
#endif
    return lit;
}

// albedo: linear. Returns the surface's light, with the fraction that ambient occlusion can darken in alpha (-1: unlit).
// TRANSPARENT: returns premultiplied light and the surface's opacity instead. PLAIN: returns sRGB, and alpha 1 unless TRANSPARENT.
vec4 Light(vec3 albedo, vec3 normal, vec3 worldPosition)
{
    vec3 toEye = normalize(eye.xyz - worldPosition);
    float coat = max(2.0 * _Fuzz - 1.0, 0.0); // above 0 only for the fur of apes
    // Apes stay bright in shadows, because their colours tell players which one is theirs.
    float sunlight = mix(Shadow(worldPosition, normal), 1.0, 0.6 * coat);
    float wrap = 0.25 + 0.2 * _Fuzz;
    float diffuse = clamp((dot(normal, toSun.xyz) + wrap) / (1.0 + wrap), 0.0, 1.0);
    diffuse = 0.5 * diffuse + 0.5 * smoothstep(0.0, 1.0, diffuse);

    vec3 direct = 1.08 * albedo * sun.rgb * sunlight * diffuse;
    // Deeper colour at the border between light and shade.
    direct += 0.35 * albedo * albedo * sun.rgb * sunlight * smoothstep(0.0, 0.35, diffuse) * (1.0 - smoothstep(0.3, 0.85, diffuse));
    vec3 around = 0.82 * albedo * mix(ground.rgb, sky.rgb, 0.5 + 0.5 * normal.y);

    float edge = 1.0 - clamp(dot(normal, toEye), 0.0, 1.0);
    float thin = edge * edge * edge;
    vec3 rim = 0.7 * thin * (0.55 + 0.45 * normal.y) * (0.35 + 0.65 * sunlight) * mix(vec3(0.35), 1.3 * albedo + 0.12, 0.6) *
               (1.0 + _Fuzz) * (1.0 - coat);
    rim += 0.35 * _Fuzz * albedo * edge * edge * sky.rgb;
    // Light shines through the tips of fur, in the fur's own colour. It makes apes stand out from ground of a similar colour.
    vec3 through = albedo / max(max(albedo.r, albedo.g), max(albedo.b, 0.001));
    rim += sky.w * coat * thin * (0.7 + 0.3 * normal.y) * (0.75 * through + 0.1 * sun.rgb);

    vec3 shine = vec3(0.0);
#ifdef GLOSSY
    float gloss = mix(_Gloss, 0.6, paintCover);
    float mirror = pow(max(dot(normal, normalize(toSun.xyz + toEye)), 0.0), exp2(2.0 + 8.0 * gloss));
    shine = sun.rgb * (sunlight * mirror * gloss * 0.9) + sky.rgb * (0.25 * gloss * edge * edge * edge);
#endif
#ifdef LAMPS
    vec3 lamps = vec3(0.0);
    for (int i = 0; i < 4; ++i) {
        vec3 way = lampPlace[i].xyz - worldPosition;
        float far = length(way) * lampPlace[i].w;
        float fall = clamp(1.0 - far * far, 0.0, 1.0);
        lamps += lampLight[i].rgb * (fall * fall * clamp((dot(normal, way) / max(length(way), 0.001) + 0.5) / 1.5, 0.0, 1.0));
    }
    // Limited, so that objects close to a lamp keep their shading.
    direct += albedo * lamps / (1.0 + 0.5 * max(lamps.r, max(lamps.g, lamps.b)));
#endif
    vec3 light = direct + around + rim + shine;
    light = mix(light, albedo * max(_Glow, 1.0), min(_Glow, 1.0)); // _Glow 1 is unlit, for everything that must be readable
    // _GleamPlane is a plane: surfaces near it shine.
    light += _EmissionColor.rgb * 0.25 + max(0.0, 1.0 - abs(dot(_GleamPlane, vec4(worldPosition, 1.0))));
    light = Haze(light, worldPosition);
#ifdef PLAIN
    light = ToSrgb(ToneMap(light));
#endif
#if defined(TRANSPARENT)
    return vec4(light * _Color.a, _Color.a);
#elif defined(PLAIN)
    return vec4(light, 1.0);
#else
    float share = clamp(Luminance(around + rim) / max(Luminance(light), 0.001), 0.0, 1.0);
    return vec4(light, mix(share, -1.0, min(_Glow, 1.0)));
#endif
}
