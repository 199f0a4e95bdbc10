// Post-processing: the steps from the lit level to the finished image. Each step is a variant.
#include "fullscreen"
#include "scene"
uniform vec4 lens; // near plane, far plane, tangent of half the vertical field of view, aspect ratio

#ifdef FRAGMENT
uniform sampler2D picture;
uniform sampler2D other;
uniform sampler2D depth;

// Metres in front of the camera, from a value of the depth buffer.
float LinearDepth(float z) { return 2.0 * lens.x * lens.y / (lens.y + lens.x - (z * 2.0 - 1.0) * (lens.y - lens.x)); }

#ifdef OCCLUSION
// Ambient occlusion at half the resolution: 1 where the space around a point is open, less in corners. Reads whole pixels, because
// filtered depths would cause stripes on floors.
uniform vec2 occlusion; // radius in metres, strength

// Position in view space.
vec3 ViewPosition(ivec2 at, vec2 size)
{
    float z = LinearDepth(texelFetch(depth, at, 0).r);
    vec2 p = (vec2(at) + 0.5) / size * 2.0 - 1.0;
    return vec3(p.x * lens.w * lens.z * z, p.y * lens.z * z, z);
}

void main()
{
    ivec2 size = textureSize(depth, 0), at = min(ivec2(gl_FragCoord.xy) * 2, size - 1);
    vec2 real = vec2(size);
    vec3 here = ViewPosition(at, real);
    if (here.z > lens.y * 0.95) {
        result = vec4(1.0);
        return;
    }
    // The surface's normal, from the neighbours that are closest in depth: the others may belong to another object.
    vec3 right = ViewPosition(at + ivec2(1, 0), real) - here, left = here - ViewPosition(at - ivec2(1, 0), real);
    vec3 above = ViewPosition(at + ivec2(0, 1), real) - here, below = here - ViewPosition(at - ivec2(0, 1), real);
    vec3 dx = abs(right.z) < abs(left.z) ? right : left, dy = abs(above.z) < abs(below.z) ? above : below;
    vec3 normal = normalize(cross(dy, dx));
    float reach = occlusion.x / (here.z * lens.z) * real.y * 0.5; // pixels
    reach = min(reach, real.y * 0.2);
    // Within each block of 4 × 4 pixels, all pixels sample different directions. The next step averages 4 × 4 pixels.
    const float order[16] = float[](0.0, 8.0, 2.0, 10.0, 12.0, 4.0, 14.0, 6.0, 3.0, 11.0, 1.0, 9.0, 15.0, 7.0, 13.0, 5.0);
    ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
    float own = order[cell.x + cell.y * 4] / 16.0;
    float blocked = 0.0;
    const int count = 14;
    for (int i = 0; i < count; ++i) {
        float far = (float(i) + own) / float(count);
        float angle = float(i) * 2.39996 + fract(own * 7.0 + 0.03) * 6.2832;
        ivec2 there = at + ivec2(vec2(cos(angle), sin(angle)) * (far * reach + 1.0));
        there = clamp(there, ivec2(0), size - 1);
        vec3 way = ViewPosition(there, real) - here;
        float square = dot(way, way), radius = occlusion.x * occlusion.x;
        float near = max(1.0 - square / radius, 0.0);
        blocked += near * near * max(dot(way, normal) - 0.012 - 0.002 * here.z, 0.0) / (sqrt(square) + 0.02);
    }
    result = vec4(clamp(1.0 - 3.5 * occlusion.y * blocked / float(count), 0.0, 1.0));
}
#endif

#ifdef OCCLUSION_BLUR
// Blurs the ambient occlusion: averages 4 × 4 pixels, each of which sampled different directions. Pixels at other depths hardly count.
void main()
{
    ivec2 at = ivec2(gl_FragCoord.xy), most = textureSize(picture, 0) - 1, end = textureSize(depth, 0) - 1;
    float here = LinearDepth(texelFetch(depth, min(at * 2, end), 0).r), sum = 0.0, weight = 0.0;
    for (int y = -2; y < 2; ++y)
        for (int x = -2; x < 2; ++x) {
            ivec2 there = clamp(at + ivec2(x, y), ivec2(0), most);
            float z = LinearDepth(texelFetch(depth, min(there * 2, end), 0).r);
            float fits = 1.0 / (1.0 + 200.0 * (z - here) * (z - here));
            sum += texelFetch(picture, there, 0).r * fits;
            weight += fits;
        }
    result = vec4(sum / weight);
}
#endif

#ifdef OCCLUSION_APPLY
// Ambient occlusion at full resolution. Pixels at other depths hardly count.
float Occlusion()
{
    ivec2 most = textureSize(other, 0) - 1, end = textureSize(depth, 0) - 1;
    vec2 place = gl_FragCoord.xy * 0.5; // the average of 4 × 4 pixels belongs to the pixel's lower left corner, not to its centre
    vec2 cell = floor(place), part = place - cell;
    float here = LinearDepth(texelFetch(depth, ivec2(gl_FragCoord.xy), 0).r), sum = 0.0, weight = 0.00001;
    for (int i = 0; i < 4; ++i) {
        ivec2 next = ivec2(i & 1, i >> 1), there = clamp(ivec2(cell) + next, ivec2(0), most);
        vec2 near = mix(1.0 - part, part, vec2(next));
        float z = LinearDepth(texelFetch(depth, min(there * 2, end), 0).r);
        float fits = (near.x * near.y + 0.001) / (1.0 + 400.0 * (z - here) * (z - here));
        sum += texelFetch(other, there, 0).r * fits;
        weight += fits;
    }
    return sum / weight;
}

uniform sampler2DMS samples;

// Combines the samples of each pixel and darkens corners, which keep their hue. Ambient light loses most, unlit surfaces lose nothing.
void main()
{
    // Bright samples have less weight. Otherwise edges in front of bright surfaces would stay jagged.
    vec4 light = vec4(0.0);
    float weight = 0.0, there = 0.0;
    for (int i = 0; i < 4; ++i) {
        vec4 one = texelFetch(samples, ivec2(gl_FragCoord.xy), i);
        there += one.a > -2.0 ? 0.25 : 0.0; // icons have a transparent background, whose samples have alpha -3
        float counts = 1.0 / (0.25 + max(one.r, max(one.g, one.b)));
        light += one * counts;
        weight += counts;
    }
    light /= weight;
    float o = Occlusion();
    vec3 hue = light.rgb / max(max(light.r, light.g), max(light.b, 0.0001));
    vec3 kept = o * mix(0.55 * hue, vec3(1.0), o);
    vec3 left = mix(vec3(mix(0.75, 1.0, o)), kept, max(light.a, 0.0));
    result = vec4(light.rgb * mix(left, vec3(1.0), clamp(-light.a, 0.0, 1.0)), there);
}
#endif

#if defined(FOCUS_HALVE) || defined(FOCUS_MIX)
// Strength, focus distance in metres, largest and smallest radius. All but the distance are fractions of the image's height.
uniform vec4 blur;

float BlurRadius(float z)
{
    float radius = min(blur.x * max(z - blur.y, 0.0) / z, blur.z); // objects nearer than the focus stay sharp, because many carry text
    return radius < blur.w ? 0.0 : radius;
}
#endif

#ifdef FOCUS_HALVE
// Halves the resolution. Each pixel is weighted by its own blur. Otherwise sharp players would bleed into the background.
void main()
{
    ivec2 at = ivec2(gl_FragCoord.xy) * 2, most = textureSize(picture, 0) - 1;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < 4; ++i) {
        ivec2 there = min(at + ivec2(i & 1, i >> 1), most);
        float weight = BlurRadius(LinearDepth(texelFetch(depth, there, 0).r)) / blur.z;
        sum += vec4(texelFetch(picture, there, 0).rgb * weight, weight);
    }
    result = sum * 0.25;
}
#endif

#ifdef FOCUS_BLUR
uniform vec4 blur; // z: largest radius

// Averages samples on a spiral. Alpha is the weight from the previous step.
void main()
{
    vec2 aspect = vec2(1.0 / lens.w, 1.0);
    vec4 here = texture(picture, uv);
    vec4 sum = here;
    float own = blur.z * clamp(max(here.a, 0.15), 0.0, 1.0);
    const int count = 28;
    for (int i = 0; i < count; ++i) {
        float far = sqrt((float(i) + 0.5) / float(count)), angle = float(i) * 2.39996;
        sum += texture(picture, uv + vec2(cos(angle), sin(angle)) * (far * own) * aspect);
    }
    result = sum / float(count + 1);
}
#endif

#ifdef FOCUS_MIX
// How blurred this depth is: 0 is sharp, 1 fully blurred.
float BlurAmount(float z) { return smoothstep(0.5, 2.0, BlurRadius(LinearDepth(z)) / blur.w); }

// Replaces the parts of the sharp image that are out of focus by the blurred image.
void main()
{
    ivec2 at = ivec2(gl_FragCoord.xy), size = textureSize(depth, 0);
    vec4 sharp = texelFetch(picture, at, 0), soft = texture(other, uv);
    vec4 lower = textureGather(depth, vec2(at) / vec2(size)), upper = textureGather(depth, vec2(at + 1) / vec2(size));
    float own = BlurAmount(lower.y) * step(0.0001, soft.a);
    vec3 blurred = mix(sharp.rgb, soft.rgb / max(soft.a, 0.0001), own);
    // The edge of a sharp object may cross this pixel. Keep the colour that the object adds to the background, or the edge would be jagged.
    float nearest = min(min(lower.x, lower.z), min(upper.x, upper.z));
    ivec2 away = clamp(at + 2 * ivec2(sign(vec2(upper.z - lower.x, upper.x - lower.z))), ivec2(0), size - 1);
    float ends = max(min(own, BlurAmount(texelFetch(depth, away, 0).r)) - BlurAmount(nearest), 0.0);
    vec3 color = blurred + ends * (sharp.rgb - texelFetch(picture, away, 0).rgb);
    result = vec4(clamp(color, min(blurred, sharp.rgb), max(blurred, sharp.rgb)), sharp.a);
}
#endif

#ifdef GLOW_HALVE
uniform float threshold; // only light above it glows

// Halves the resolution of the glow.
void main()
{
    vec2 pixel = 0.5 / vec2(textureSize(picture, 0));
    vec3 sum = vec3(0.0);
    for (int i = 0; i < 4; ++i) {
        vec2 way = vec2(float(i & 1), float(i >> 1)) * 2.0 - 1.0;
        vec3 c = texture(picture, uv + way * pixel * 2.0).rgb;
        float light = max(c.r, max(c.g, c.b));
        sum += min(c * max(light - threshold, 0.0) / max(light, 0.0001), vec3(4.0));
    }
    result = vec4(sum * 0.25, 1.0);
}
#endif

#ifdef GLOW_DOUBLE
// Doubles the resolution of the glow smoothly. Blending adds the result to the next larger texture.
void main()
{
    vec2 pixel = 1.0 / vec2(textureSize(picture, 0));
    vec3 sum = texture(picture, uv).rgb * 4.0;
    for (int i = 0; i < 4; ++i) {
        vec2 way = vec2(float(i & 1), float(i >> 1)) * 2.0 - 1.0;
        sum += texture(picture, uv + way * pixel).rgb * 2.0;
        sum += texture(picture, uv + vec2(i < 2 ? way.x : 0.0, i < 2 ? 0.0 : way.x) * pixel).rgb;
    }
    result = vec4(sum / 16.0, 1.0);
}
#endif

#ifdef TONE_MAPPING
uniform float glow;

// Adds the glow, applies tone mapping and darkens the image towards its corners.
void main()
{
    vec4 light = texelFetch(picture, ivec2(gl_FragCoord.xy), 0);
    vec3 c = ToneMap((light.rgb + texture(other, uv).rgb * glow * light.a) / max(light.a, 0.001));
    vec2 fromMiddle = (uv - 0.5) * 2.0;
    c *= 1.0 - 0.125 * dot(fromMiddle, fromMiddle);
    result = vec4(ToSrgb(c) * light.a, light.a);
}
#endif
#endif
