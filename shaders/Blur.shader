{
    "name": "Pipeline/Blur",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false
}
---
// Blurs a picture in one direction.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Offsets;    // one step; the blur covers four steps to either side

void main() {
    // Every texel in reach is used, or edges would appear several times. Each read except the first lies between two texels and
    // filters both.
    float texel = clamp(1.0 / length(_Offsets.xy * vec2(textureSize(_MainTex, 0))), 0.05, 1.0), whole = 1.0;
    vec4 sum = texture(_MainTex, uv);
    // The weight exp(-0.25 * steps * steps) of a texel is that of the texel before, times a factor that shrinks evenly.
    float first = exp(-0.25 * texel * texel), shrinking = first * first, factor = first, weight = 1.0;
    for (float count = 1.0; count * texel < 4.5; count += 2.0) {
        float near = weight * factor, far = near * factor * shrinking, part = near + far;
        weight = far;
        factor *= shrinking * shrinking;
        vec2 way = _Offsets.xy * texel * (count + far / part);
        sum += part * (texture(_MainTex, uv - way) + texture(_MainTex, uv + way));
        whole += 2.0 * part;
    }
    fragmentColor = sum / whole;
}
#endif
