// Draws an image over the game's image, to compare the two. Shaders in Hidden/ImageOverlayUtility implement Compared(), which returns sRGB.
#include "fullscreen"
#ifdef FRAGMENT
uniform sampler2D _Overlay;
uniform float _Intensity; //= .5
float Lightness() { return smoothstep(0.4, 0.6, dot(texture(_Overlay, uv).rgb, vec3(0.2126, 0.7152, 0.0722))); }
vec3 Compared();
void main() { result = mix(texture(_MainTex, uv), vec4(Compared(), 1.0), _Intensity); }
#endif
