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
    for (float count = 1.0; count * texel < 4.5; count += 2.0) {
        vec2 steps = vec2(count, count + 1.0) * texel, parts = exp(-0.25 * steps * steps);
        float part = parts.x + parts.y;
        vec2 way = _Offsets.xy * dot(steps, parts) / part;
        sum += part * (texture(_MainTex, uv - way) + texture(_MainTex, uv + way));
        whole += 2.0 * part;
    }
    fragmentColor = sum / whole;
}
#endif
