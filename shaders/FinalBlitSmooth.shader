{
    "name": "Pipeline/FinalBlitSmooth",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false
}
---
// Copies the finished picture to the screen, or to the texture of the camera, with smoothed edges and the glow of bright parts.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex, _Bloom_Texture, _LensDirt_Texture;
uniform vec4 _Bloom_Params;       // intensity and tint; an intensity of 0 means no glow
uniform vec4 _LensDirt_Params;    // scale and offset
uniform float _LensDirt_Intensity;

// Limited to 1, because edges of brighter things could not be smoothed.
vec4 ColorAt(vec2 place) { return min(textureLod(_MainTex, place, 0.0), 1.0); }
vec4 BrightnessAround(vec2 place) { return min(textureGather(_MainTex, place, 1), 1.0); }

vec3 Glow() {
    vec3 glow = textureLod(_Bloom_Texture, uv, 0.0).rgb * _Bloom_Params.yzw * _Bloom_Params.x;
    return glow * (1.0 + texture(_LensDirt_Texture, uv * _LensDirt_Params.xy + _LensDirt_Params.zw).rgb * _LensDirt_Intensity);
}

void main() {
    vec2 pixel = 1.0 / vec2(textureSize(_MainTex, 0));
    vec4 color = ColorAt(uv);
    // Green is used as the brightness. Each result has four pixels: top left, top right, bottom right, bottom left.
    vec4 low = BrightnessAround(uv - 0.5 * pixel), high = BrightnessAround(uv + 0.5 * pixel);
    vec2 dark = min(min(low.xy, low.zw), high.xy), bright = max(max(low.xy, low.zw), high.xy);
    float darkest = min(min(dark.x, dark.y), high.z), brightest = max(max(bright.x, bright.y), high.z);

    // The direction of the edge. It is longer for edges that are almost horizontal or vertical.
    vec2 uphill = vec2(high.y + high.z - low.x - low.w, high.x + high.y - low.z - low.w);
    vec2 along = clamp(vec2(-uphill.y, uphill.x) / (min(abs(uphill.x), abs(uphill.y)) + 0.02), -4.0, 4.0) * pixel;
    vec4 near = 0.5 * (ColorAt(uv - along * 0.17) + ColorAt(uv + along * 0.17));
    vec4 wide = 0.5 * near + 0.25 * (ColorAt(uv - along * 0.5) + ColorAt(uv + along * 0.5));
    bool isLost = wide.g < darkest || wide.g > brightest;    // it includes pixels of something beyond the edge
    bool isEdge = brightest - darkest > max(0.04, brightest * 0.1);
    color = !isEdge ? color : isLost ? near : wide;
    if (_Bloom_Params.x > 0.0) color.rgb += min(Glow(), 1.0) * (1.0 - color.rgb);    // bright parts keep their colours
    fragmentColor = color;
}
#endif
