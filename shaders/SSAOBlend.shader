{
    "name": "Pipeline/SSAOBlend",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "passes": [{"name": "Forward"}]
}
---
// Darkens the picture where SSAO has found little light.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex, _ScreenSpaceOcclusionTexture;
uniform vec4 _ScreenSpaceOcclusionColor;
uniform bool _SCREEN_SPACE_OCCLUSION;

void main() {
    vec4 color = texture(_MainTex, uv);
    float light = _SCREEN_SPACE_OCCLUSION ? texture(_ScreenSpaceOcclusionTexture, uv).r : 1.0;
    fragmentColor = vec4(mix(_ScreenSpaceOcclusionColor.rgb * color.rgb, color.rgb, light), color.a);
}
#endif
