{
    "name": "Effect/Particle",
    "group": "Effect",
    "queue": 3000,
    "inScreens": true,
    "keywords": ["SEE_THROUGH"],
    "properties": {
        "_MainTex": "white",
        "_Color": [1, 1, 1, 1],
        "_Softness": 0,
        "_Lit": 0,
        "_SrcBlend": {"int": 5},
        "_DstBlend": {"int": 10}
    },
    "cull": "Off",
    "depthWrite": false,
    "blend": ["_SrcBlend", "_DstBlend"]
}
---
// With "_DstBlend" 1, particles add light to the picture, as fire does. "_Softness" is the distance within which particles fade
// in front of objects. It needs a depth map, which an effect requests with the asset mask "SoftParticle". "_Lit" is 1 for
// particles that don't shine by themselves, such as smoke: they get dark at night. With SEE_THROUGH, particles fade where they
// would hide the player from the camera.
interpolated vec2 uv;
interpolated vec4 tint;
interpolated vec3 place;

#ifdef VERTEX
uniform vec4 _MainTex_ST;
uniform vec4 _Color, _MainLightColor;
uniform float _Lit;

void main() {
    uv = vertexUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    // Light reaches floating particles from all sides and passes through them, so it doesn't depend on a direction.
    tint = vertexColor * _Color;
    vec3 ambient = 0.25 * (_AmbientLight[0].rgb + _AmbientLight[2].rgb) + 0.5 * _AmbientLight[1].rgb;
    tint.rgb *= mix(vec3(1.0), ambient + _MainLightColor.rgb * 0.8, _Lit);
    place = LocalToWorld(vertexPosition);
    gl_Position = WorldToClip(place);
}
#else
uniform sampler2D _MainTex;
uniform float _Softness;
uniform int _DstBlend;
#ifdef SEE_THROUGH
uniform float _PositionArray;
uniform vec4 _ObstaclePositions[10];    // the first one is the player's place, from `JxGrassPos`
#endif

void main() {
    vec4 color = texture(_MainTex, uv) * tint;
    if (_Softness > 0.0) color.a *= clamp(RoomBehind() / _Softness, 0.0, 1.0);
#ifdef SEE_THROUGH
    if (_PositionArray > 0.0) color.a *= 1.0 - HidingPart(place, _ObstaclePositions[0].xyz);
#endif
    // Fog dims added light, but the fog's own colour is already in the picture and must not be added again.
    vec3 air = _DstBlend == 1 ? SeenThroughFog(vec3(0.0), place) : vec3(0.0);
    fragmentColor = InScreen(vec4(SeenThroughFog(color.rgb, place) - air, color.a));
}
#endif
