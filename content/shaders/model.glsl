// Draws the models of the level, which look like soft toys. Patterns, skinned meshes, fur and more are variants.
#include "scene"

uniform vec4 _Color;       //= 1 1 1 1
uniform vec4 _SecondColor; //= 1 1 1 1
uniform float _Size;       //= 1
uniform float _Gloss;
uniform float _Fuzz;
uniform float _Glow;
uniform float _FurLength;
uniform vec4 _BaseColorTint; //= 1 1 1 1
uniform vec4 _Shade;         //= 1 1 1 1
uniform vec4 _EmissionColor;
uniform vec4 _GleamPlane; //= 0 0 0 1
uniform vec4 _DrawOffset; //= 0 0 0 0
uniform vec4 _MainTex_ST; //= 1 1 0 0
uniform sampler2D _MainTex;
uniform sampler2D _PaintMap;

// Shapes that consist of light. They are transparent and have soft edges.
#if defined(BEAM) || defined(RAYS) || defined(LANE)
#define LIGHT_SHAPE
#endif

#if defined(FELT) && !defined(PLAIN)
#define FIBRES
uniform float _Felt; // metres between fibres
#endif

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec4 look; // see VertexLook: border, around, along, height
layout(location = 4) in vec2 uv;

#include "skin"

out vec3 worldPosition;
out vec3 worldNormal;
out vec3 vertexTint;
out vec4 vertexLook;
#if defined(PATTERN) || defined(FUR) || defined(FIBRES)
out vec3 restPosition; // position on the model before it is deformed, scaled as the pattern needs it
#endif
#ifdef PATTERN
out vec3 restNormal;
#endif
#if defined(TEXTURE) || defined(PAINT) || defined(LIGHT_SHAPE)
out vec2 vertexUv;
#endif
#ifdef FUR
uniform float furLayers;
uniform float pixelsPerMetre;
flat out float layer; // height above the skin, 0 … 1
// Distance between strands in metres. It changes at joints. If it were interpolated, it could reach 0 at the edge of a triangle.
flat out float strandSpacing;
flat out float spacingInPixels; // the same distance on the screen
#endif

#ifdef SIGN
uniform float through; // metres in front of the sign in which objects don't hide it
#endif

#ifdef STRANDS
layout(location = 8) in vec4 strandTint;
#endif

#ifdef WOBBLE
// Waves spread from the hit and fade.
vec3 Wobble(vec3 at)
{
    float since = max(eye.w - _hitTime, 0.0), far = distance(at, _hitPosition.xyz);
    float wave = sin(since * 22.0 - far * 9.0) * exp(-since * 3.5) * exp(-far * 1.6) * smoothstep(0.0, 0.05, since);
    return normal * (0.14 * _hitForce * wave);
}
#endif

void main()
{
    mat4 toWorld = ToWorld();
    vec3 local = position;
#ifdef WOBBLE
    local += Wobble(local);
#endif
    vec3 world = WorldPosition(local).xyz;
    worldNormal = normalize(mat3(toWorld) * normal);
#ifdef FUR
    layer = (float(gl_InstanceID) + 1.0) / furLayers;
    float scale = length(toWorld[0].xyz), lengthHere = _FurLength * smoothstep(0.0, 0.03, abs(look.x)) * scale;
    // At a distance, fewer and thicker strands.
    strandSpacing = 0.0067 * exp2(max(ceil(log2(2.4 / (0.0067 * scale * pixelsPerMetre))), 0.0));
    spacingInPixels = strandSpacing * scale * pixelsPerMetre;
    world += worldNormal * (layer * lengthHere) - vec3(0.0, 0.55 * layer * layer * lengthHere, 0.0);
    restPosition = position;
#endif
#ifdef FIBRES
    // Scale in steps of 2, so that fibres don't slide when the object's size changes a little.
    restPosition = position * exp2(round(log2(length(toWorld[0].xyz))));
#endif
    worldPosition = world;
    vertexTint = tint.rgb;
#ifdef STRANDS
    vertexTint *= mix(vec3(1.0), strandTint.rgb, strandTint.a);
#endif
    vertexLook = look;
#ifdef PATTERN
    // An object that is stretched along one axis gets more stones, not longer ones. One that is scaled evenly gets larger stones.
    vec3 size = vec3(length(toWorld[0].xyz), length(toWorld[1].xyz), length(toWorld[2].xyz));
    restPosition = position * size / max(min(size.x, min(size.y, size.z)), 0.0001);
    restNormal = normal;
#endif
#if defined(TEXTURE) || defined(PAINT) || defined(LIGHT_SHAPE)
    vertexUv = uv;
#endif
#ifdef SIGN
    world += normalize(eye.xyz - world) * through; // moves towards the camera, so the position on the screen stays the same
#endif
    gl_Position = worldToClip * vec4(world + _DrawOffset.xyz, 1.0); // the object is lit as at its real position
}

#else
in vec3 worldPosition;
in vec3 worldNormal;
in vec3 vertexTint;
in vec4 vertexLook;
#if defined(PATTERN) || defined(FUR) || defined(FIBRES)
in vec3 restPosition;
#endif
#ifdef PATTERN
in vec3 restNormal;
#endif
#if defined(TEXTURE) || defined(PAINT) || defined(LIGHT_SHAPE)
in vec2 vertexUv;
#endif
#ifdef FUR
flat in float layer;
flat in float strandSpacing;
flat in float spacingInPixels;
#endif
layout(location = 0) out vec4 result; // alpha: see Light
float paintCover = 0.0;               // how much fresh paint covers this point, 0 … 1
#include "light"
#ifdef PATTERN
#include "patterns"
#endif
#ifdef PAINT
#include "paint"
#endif
#ifdef FIBRES
#include "felt"
#endif

vec3 Albedo()
{
#ifdef PATTERN
#ifdef PIECES
    vec2 piece = Pieces();
    vec3 color = mix(_Color.rgb, _SecondColor.rgb, piece.x) * piece.y;
#else
    vec3 color = mix(_Color.rgb, _SecondColor.rgb, Pattern());
#endif
#ifdef WATER
    color = mix(color, min(color * 2.0 + 0.35, vec3(0.95)), Foam()); // brighter than the water, but not glaring at night
#endif
#else
    // The border between the colours is always one pixel wide.
    float width = max(fwidth(vertexLook.x), 0.00001);
    vec3 color = mix(_SecondColor.rgb, _Color.rgb, clamp(vertexLook.x / width + 0.5, 0.0, 1.0));
#endif
#ifdef TEXTURE
    vec4 picture = texture(_MainTex, vertexUv * _MainTex_ST.xy + _MainTex_ST.zw);
    color = mix(color, ToLinear(picture.rgb / max(picture.a, 0.01)) * _Color.rgb, picture.a);
#endif
#ifdef PAINT
    vec4 paint = Paint(vertexUv);
    paintCover = paint.a;
    if (_OnlyPaint > paintCover)
        discard;
    color = mix(color, ToLinear(paint.rgb), paintCover);
    color *= 1.0 - 0.45 * PaintShadow(paintCover);
#endif
    // At the edge of a triangle, interpolated values can leave 0 … 1.
    return color * clamp(vertexTint, 0.0, 1.0) * _BaseColorTint.rgb * _Shade.rgb;
}

#ifdef FUR
float Hash(vec3 cell) // 0 … 1
{
    cell = fract(cell * vec3(0.1031, 0.1030, 0.0973));
    cell += dot(cell, cell.yxz + 33.33);
    return fract((cell.x + cell.y) * cell.z);
}
#endif

void main()
{
#ifdef FUR
    // Each cell of the undeformed skin contains one strand, which gets thinner towards its tip.
    if (vertexLook.x < 0.002)
        discard;
    vec3 at = restPosition / strandSpacing;
    vec3 cell = floor(at);
    float end = mix(0.45, 1.0, Hash(cell));
    vec3 middle = at - cell - 0.5 + 0.6 * (vec3(Hash(cell + 7.1), Hash(cell + 3.7), Hash(cell + 5.3)) - 0.5);
    float thick = layer > end ? 0.0 : 0.62 * (1.0 - 0.8 * layer / end);
    float covered = clamp((thick - length(middle)) * spacingInPixels + 0.5, 0.0, 1.0) * step(0.0001, thick);
    covered = mix(1.0 - layer * layer, covered, clamp(spacingInPixels / 4.0, 0.5, 1.0));
    // Masks for 0 … 4 samples. Later steps take the depth from the first sample, which sparse fur leaves unchanged.
    const int samples[5] = int[](0, 4, 6, 7, 15);
    int mask = samples[int(covered * 4.0 + 0.5)];
    if (mask == 0)
        discard;
    gl_SampleMask[0] = mask;
#endif
    vec3 albedo = Albedo();
#ifdef FUR
    float depth = 0.0067 / strandSpacing; // darker between the strands, brighter at their tips
    albedo = albedo * (1.0 + depth * (0.42 * layer - 0.2)) + 0.015;
#endif
    vec3 normal = normalize(worldNormal);
#ifdef FIBRES
    albedo = Felt(albedo, normal);
#endif
#if defined(PAINT) && !defined(PLAIN)
    normal = normalize(normal + paintCover * paintBulge);
#endif
    result = Light(albedo, normal, worldPosition);
#ifdef LIGHT_SHAPE
    result *= LightOpacity();
#ifndef LANE
    result.a *= 0.75; // light hides less of the background than it adds
#endif
#endif
}
#endif
