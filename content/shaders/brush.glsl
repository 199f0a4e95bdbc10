// A brush texture, rotated around the quad's centre. _CenterAngleCutout: the centre in pixels, the angle in degrees, and the lowest alpha
// that leaves paint.
#include "quad"
#ifdef FRAGMENT
uniform vec4 _CenterAngleCutout;

// The brush's alpha at this point.
float Brush()
{
    vec2 pixel = max(vec2(abs(dFdx(quadPosition.x)), abs(dFdy(quadPosition.y))), vec2(0.00001));
    vec2 inTexture = fwidth(uv) / max(fwidth(quadPosition), vec2(0.00001)); // derivatives are undefined after some pixels have returned
    vec2 way = (quadPosition - 0.5) / pixel;
    float angle = radians(_CenterAngleCutout.z), c = cos(angle), s = sin(angle);
    vec2 at = vec2(c * way.x + s * way.y, c * way.y - s * way.x) * pixel + 0.5;
    if (any(lessThan(at, vec2(0.0))) || any(greaterThan(at, vec2(1.0))))
        return 0.0;
    float alpha = texture(_MainTex, uv + (at - quadPosition) * inTexture).a;
    return alpha < _CenterAngleCutout.w ? 0.0 : alpha;
}
#endif
