{
    "name": "Pipeline/ScreenShadow",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "lit": true
}
---
// Darkens the finished picture of the opaque objects where the main light does not arrive.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform sampler2D _ScreenShadowDepth;
uniform mat4 _InverseViewProjection;
uniform float _ScreenShadowIntensity;

void main() {
    fragmentColor = texture(_MainTex, uv);
    float depth = texture(_ScreenShadowDepth, uv).r;
    vec4 place = _InverseViewProjection * vec4(vec3(uv, depth) * 2.0 - 1.0, 1.0);
    vec3 position = place.xyz / place.w;
    vec3 normal = normalize(cross(dFdx(position), dFdy(position)));    // before `return`: it needs the neighbouring pixels
    if (depth == 1.0) return;                                          // the sky
    normal = faceforward(normal, position - _WorldSpaceCameraPos.xyz, normal);
    // Sides that face away from the light are already dark.
    float facing = smoothstep(0.0, 0.3, dot(normal, _MainLightDirection.xyz));
    fragmentColor.rgb *= 1.0 - (1.0 - ShadowAt(position, normal)) * facing * _ScreenShadowIntensity;
}
#endif
