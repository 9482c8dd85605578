{
    "name": "Pipeline/Blur",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false
}
---
// Blurs a picture in one direction. Where a step is one texel, five reads take in nine of them.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Offsets;    // the step

void main() {
    vec2 near = _Offsets.xy * 1.3333333, far = _Offsets.xy * 3.1111111;
    fragmentColor = 0.2734375 * texture(_MainTex, uv) +
                    0.328125 * (texture(_MainTex, uv - near) + texture(_MainTex, uv + near)) +
                    0.03515625 * (texture(_MainTex, uv - far) + texture(_MainTex, uv + far));
}
#endif
