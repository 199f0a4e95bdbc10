#version 300 es
// One particle. shape.x: its age, 0 … 1; shape.y: its glow; shape.z: its angle, radians. Each kind of particle is a variant.
#include "quad"
#ifdef FRAGMENT

// Opacity of a shape with an edge one pixel wide. The distance is positive inside the shape.
float Coverage(float distanceToEdge) { return clamp(distanceToEdge / max(fwidth(distanceToEdge), 0.00001) + 0.5, 0.0, 1.0); }

vec4 Shade()
{
    vec2 p = quadPosition * 2.0 - 1.0;
    float far = length(p), alpha = 1.0;
    vec3 light = vec3(1.0);
#if defined(PUFF) // a small cloud of three balls, lit from above
    p /= max(1.0 - shape.x * shape.x * shape.x, 0.001); // it shrinks with age
    vec4 sum = vec4(0.0);
    float inside = 0.0;
    for (int i = 0; i < 3; ++i) {
        float turn = shape.z + 2.2 * float(i), radius = 0.64 - 0.09 * float(i);
        vec2 q = p - 0.33 * vec2(cos(turn), sin(turn));
        float high = max(radius * radius - dot(q, q), 0.0);
        sum += high * vec4(q, sqrt(high), radius);
        inside = max(inside, high / (radius * radius));
    }
    alpha = smoothstep(0.0, 0.25, inside);
    float lit = dot(sum.xyz, vec3(-0.3, 0.75, 0.6)) / max(sum.w, 0.00001);
    light = mix(vec3(0.72, 0.69, 0.86), vec3(1.04), smoothstep(-0.45, 0.85, lit));
    light += shape.y * (1.0 - light + 0.35 * lit); // fire has no dark side
#elif defined(LIGHT) // a soft glow
    alpha = max(1.0 - far * far, 0.0);
    alpha *= 0.85 * alpha;
#elif defined(SPARK) // a star with four points, and its glow
    p /= 0.2 + 0.8 * sin(3.14 * min(shape.x, 1.0)); // it grows and shrinks once
    vec2 q = sqrt(abs(p));
    alpha = min(smoothstep(0.0, 0.12, 1.0 - q.x - q.y + 0.09) + 0.25 * max(1.0 - 1.6 * length(p), 0.0), 1.0) * step(max(abs(p.x), abs(p.y)), 1.0);
#elif defined(STAR) // plump, with round tips
    const float turn = 1.2566371;
    float angle = abs(mod(atan(p.x, p.y) + 0.5 * turn, turn) - 0.5 * turn);
    vec2 q = far * vec2(cos(angle), sin(angle)) - vec2(0.85, 0.0); // from a tip
    const vec2 side = vec2(-0.896, 0.443);                         // along the edge towards the next notch
    float along = clamp(dot(q, side), 0.0, 0.56);
    float edge = length(q - side * along) * sign(q.x * side.y - q.y * side.x);
    alpha = Coverage(0.14 - edge);
    light = mix(0.5 + 0.42 * color.rgb, vec3(1.08), smoothstep(0.0, 0.16, 0.14 - edge)); // deeper colour at its rim
    light += 0.14 * dot(p, vec2(sin(shape.z), cos(shape.z)));                            // lit from above, whatever its angle
#elif defined(CONFETTI)
    vec2 q = 0.97 - abs(p);
    alpha = Coverage(min(q.x, q.y));
#elif defined(RING) // a wave that gets thinner and fades
    float wide = 0.1 * (1.0 - 0.8 * shape.x), beside = far - 0.88;
    alpha = Coverage(wide - abs(beside)) * (1.0 - shape.x);
    light += 0.25 * smoothstep(0.0, wide, wide - abs(beside + 0.3 * wide));
#elif defined(POP) // strokes that fly apart, as when something pops
    const float between = 0.7853982;
    float angle = abs(mod(atan(p.y, p.x), between) - 0.5 * between);
    vec2 q = far * vec2(cos(angle), sin(angle));
    float wide = 0.075 * (1.0 - 0.6 * shape.x), from = mix(0.25, 0.86, shape.x * shape.x);
    alpha = Coverage(wide - length(q - vec2(clamp(q.x, from, 0.9), 0.0)));
#elif defined(DROP)
    alpha = Coverage(0.85 - far);
    vec2 q = mat2(cos(shape.z), sin(shape.z), -sin(shape.z), cos(shape.z)) * p; // not rotated, so that the light always comes from above
    light = mix(0.62 + 0.3 * color.rgb, vec3(1.05), smoothstep(-0.7, 0.4, q.y - 0.4 * q.x));
    light += 0.5 * smoothstep(0.0, 0.15, 0.3 - length(q - vec2(-0.3, 0.35)));
#elif defined(BUBBLE)
    float rim = smoothstep(0.62, 0.95, far), shine = smoothstep(0.0, 0.08, 0.2 - length(p - vec2(-0.35, 0.4)));
    shine = max(shine, 0.6 * smoothstep(0.0, 0.06, 0.12 - length(p - vec2(0.38, -0.42))));
    alpha = Coverage(0.95 - far) * (0.07 + 0.75 * rim * rim * (0.7 - 0.3 * p.y));
    alpha = max(alpha, 0.95 * shine);
#endif
    alpha *= color.a;
#ifdef SPARK
    light += 0.25;
#endif
#ifdef PUFF
    return vec4(min(color.rgb * light, 1.0) * alpha, alpha);
#else
    return vec4(min(color.rgb * light, 1.0) * alpha * (1.0 + shape.y), alpha * (1.0 - 0.6 * shape.y));
#endif
}
#endif
