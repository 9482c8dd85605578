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
uniform vec4 _Offsets;    // the step: the blur reaches over four of them to either side

void main() {
    // Each read but the first lies between two texels and takes in both. None is left out, or edges show several times.
    float texel = 1.0 / max(length(_Offsets.xy * vec2(textureSize(_MainTex, 0))), 1.0), whole = 1.0;
    vec4 sum = texture(_MainTex, uv);
    for (float steps = 1.5 * texel; steps < 4.5; steps += 2.0 * texel) {
        float part = 2.0 * exp(-0.25 * steps * steps);
        vec2 way = _Offsets.xy * steps;
        sum += part * (texture(_MainTex, uv - way) + texture(_MainTex, uv + way));
        whole += 2.0 * part;
    }
    fragmentColor = sum / whole;
}
#endif
