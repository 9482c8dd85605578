{
    "name": "Effect/UnderWater",
    "group": "Effect",
    "properties": {"_MainTex": "white", "_Color": "#1d6f8c", "_Sight": 12, "_Waves": 0.004},
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false
}
---
// The picture of a camera below the water's surface: it sways, and objects fade into "_Color" within about "_Sight" metres.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform float _Sight, _Waves;
uniform mat4 _InverseViewProjection;

void main() {
    vec2 at = uv + _Waves * sin(uv.yx * vec2(23.0, 31.0) + _Time.y * vec2(1.3, 1.7));
    vec4 place = _InverseViewProjection * vec4(vec3(at, texture(_CameraDepthTexture, at).r) * 2.0 - 1.0, 1.0);
    float left = exp(-2.0 * distance(place.xyz / place.w, _WorldSpaceCameraPos.xyz) / max(_Sight, 0.01));
    fragmentColor = vec4(mix(_Color.rgb, texture(_MainTex, at).rgb, left), 1.0);
}
#endif
