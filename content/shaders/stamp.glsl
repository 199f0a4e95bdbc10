// A brush's shape about the middle of a stamp, turned. _CenterAngleCutout: the middle in pixels, degrees, and the alpha that counts.
#include "quad"
#ifdef FRAGMENT
uniform vec4 _CenterAngleCutout;

float Brush()
{
    vec2 pixel = max(vec2(abs(dFdx(place.x)), abs(dFdy(place.y))), vec2(0.00001));
    vec2 inTexture = fwidth(uv) / max(fwidth(place), vec2(0.00001)); // here, while all pixels are still there to be compared
    vec2 way = (place - 0.5) / pixel;
    float angle = radians(_CenterAngleCutout.z), c = cos(angle), s = sin(angle);
    vec2 at = vec2(c * way.x + s * way.y, c * way.y - s * way.x) * pixel + 0.5;
    if (any(lessThan(at, vec2(0.0))) || any(greaterThan(at, vec2(1.0))))
        return 0.0;
    float alpha = texture(_MainTex, uv + (at - place) * inTexture).a;
    return alpha < _CenterAngleCutout.w ? 0.0 : alpha;
}
#endif
