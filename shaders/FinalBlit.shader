{
    "name": "Pipeline/FinalBlit",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false
}
---
// Copies the finished picture to the screen, or to the texture of the camera. The opacity stays, for portraits in windows.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform bool _LINEAR_TO_SRGB_CONVERSION;

void main() {
    vec4 picture = texture(_MainTex, uv);
    vec3 color = picture.rgb;
    if (_LINEAR_TO_SRGB_CONVERSION) color = mix(color * 12.92, pow(color, vec3(1.0 / 2.4)) * 1.055 - 0.055, step(0.0031308, color));
    fragmentColor = vec4(color, picture.a);
}
#endif
