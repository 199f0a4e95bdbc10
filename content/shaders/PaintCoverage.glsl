// Counts how many pixels of a painted surface have each of four hues.
layout(local_size_x = 8, local_size_y = 8) in;
uniform sampler2D _Texture;
uniform vec4 _BucketHues;
layout(std430) buffer _Output { int counts[4]; };
shared int here[4]; // counts of this work group, so that the group adds to the buffer only once

float Hue(vec3 c)
{
    vec4 p = c.g < c.b ? vec4(c.bg, -1.0, 2.0 / 3.0) : vec4(c.gb, 0.0, -1.0 / 3.0);
    vec4 q = c.r < p.x ? vec4(p.xyw, c.r) : vec4(c.r, p.yzx);
    return abs(q.z + (q.w - q.y) / (6.0 * (q.x - min(q.w, q.y)) + 0.00001));
}

void main()
{
    if (gl_LocalInvocationIndex < 4u)
        here[gl_LocalInvocationIndex] = 0;
    barrier();
    vec4 paint = texelFetch(_Texture, ivec2(gl_GlobalInvocationID.xy), 0);
    if (paint.a > 0.0) {
        vec4 away = abs(vec4(Hue(paint.rgb / paint.a)) - _BucketHues);
        away = min(away, 1.0 - away);
        float nearest = min(min(away.x, away.y), min(away.z, away.w));
        if (nearest < 0.06) // mixed colours at edges count for no one
            atomicAdd(here[nearest == away.x ? 0 : nearest == away.y ? 1 : nearest == away.z ? 2 : 3], 1);
    }
    barrier();
    if (gl_LocalInvocationIndex < 4u && here[gl_LocalInvocationIndex] > 0)
        atomicAdd(counts[gl_LocalInvocationIndex], here[gl_LocalInvocationIndex]);
}
