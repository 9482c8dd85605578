{
    "name": "Scene/Lit",
    "group": "MapPhong",
    "queue": 2000,
    "properties": {
        "_MainTex": "white",
        "_Color": [1, 1, 1, 1],
        "_Cutoff": 0.5,
        "_Glow": 0.4,
        "_Mirroring": 0.3,
        "_PostEffectType": {"int": 0},
        "_PostEffectParam": [1, 1, 1, 1],
        "_CullMode": {"int": 2},
        "_SrcBlend": {"int": 1},
        "_DstBlend": {"int": 0},
        "_ZWrite": {"int": 1}
    },
    "cull": "_CullMode",
    "keywords": ["ALPHA_TEST", "LIGHTMAP_ON", "REFLECTION_ON", "MIP_BIAS", "SEE_THROUGH"],
    "passes": [
        {"tag": "Forward", "lit": true, "blend": ["_SrcBlend", "_DstBlend"], "depthWrite": "_ZWrite"},
        {"tag": "Forward_Mid", "lit": true, "blend": ["_SrcBlend", "_DstBlend"], "depthWrite": "_ZWrite"},
        {"tag": "BaseOnly", "blend": ["_SrcBlend", "_DstBlend"], "depthWrite": "_ZWrite"},
        {"tag": "DepthOnly", "colorMask": 0},
        {"tag": "DepthOnly_Mid", "colorMask": 0},
        {"tag": "ShadowCaster", "colorMask": 0}
    ]
}
---
// Vertices with a low opacity belong to lamps and lit windows. "_Glow" sets how strongly they glow.
// Materials with holes need the keyword ALPHA_TEST, and a queue from 2450 on. Others are drawn faster without that test.
// With REFLECTION_ON, a material reflects the nearby reflection probe. "_Mirroring" sets how strongly.
// Transparent materials need "_SrcBlend" 5, "_DstBlend" 10 and a queue above 2500.
// With SEE_THROUGH, things open where they would hide the player from the camera. Don't use it for the ground.
// "BaseOnly" draws reflections in water, with simpler lighting, because waves distort them anyway.
#ifdef PASS_BaseOnly
#define LIT
#elif defined(SEE_THROUGH) && !defined(PASS_ShadowCaster)
#define OPENS
#endif
interpolated vec2 uv;
#if defined(LIT) || defined(OPENS)
interpolated vec3 place;
#endif
#ifdef LIT
interpolated vec3 normal;
interpolated vec4 tint;
#endif
#ifdef LIGHTMAP_ON
interpolated vec2 lightmapUv;
#endif

#ifdef VERTEX
uniform vec4 _MainTex_ST;

void main() {
    uv = vertexUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    vec3 position = LocalToWorld(vertexPosition);
#if defined(LIT) || defined(OPENS)
    place = position;
#endif
#ifdef LIT
    normal = NormalToWorld(vertexNormal);
    tint = vertexColor;
#endif
#ifdef LIGHTMAP_ON
    lightmapUv = vertexUv1.xy * _LightmapPlace.xy + _LightmapPlace.zw;
#endif
#ifdef PASS_ShadowCaster
    gl_Position = WorldToShadowMap(position, NormalToWorld(vertexNormal));
#else
    gl_Position = WorldToClip(position);
#endif
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform float _Cutoff, _Glow, _Mirroring;
uniform int _PostEffectType;    // bits as in optimizeshaderkeywordasset.asset
uniform vec4 _PostEffectParam;
uniform bool _OFF_ALPHA_TEST;

#ifdef MIP_BIAS
uniform float _MainTex_MipBias;
#endif

#ifdef PASS_BaseOnly
uniform vec4 _MainLightDirection, _MainLightColor;    // towards the light

vec3 LightAt(vec3 position, vec3 normal, vec3 baked) {
    return AmbientAt(normal) * baked + _MainLightColor.rgb * max(dot(normal, _MainLightDirection.xyz), 0.0);
}
#endif

#ifdef OPENS
uniform float _PositionArray;
uniform vec4 _ObstaclePositions[10];    // the first one is the player's place, from `JxGrassPos`

bool HidesPlayer() {
    float grain = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));    // makes the edge of the opening soft
    return _PositionArray > 0.0 && HidingPart(place, _ObstaclePositions[0].xyz) > grain;
}
#endif

void main() {
#ifdef OPENS
    if (HidesPlayer()) discard;
#endif
#ifdef MIP_BIAS
    vec4 surface = texture(_MainTex, uv, _MainTex_MipBias) * _Color;
#else
    vec4 surface = texture(_MainTex, uv) * _Color;
#endif
#ifdef ALPHA_TEST
    if (!_OFF_ALPHA_TEST && surface.a < _Cutoff) discard;
#endif
#ifdef LIT
    vec3 baked = vec3(1.0);
#ifdef LIGHTMAP_ON
    baked = texture(_Lightmap, lightmapUv).rgb;
#endif
    vec3 light = mix(LightAt(place, normalize(normal), baked), vec3(1.3), (1.0 - tint.a) * _Glow);
    vec3 color = surface.rgb * tint.rgb * light;
#if defined(REFLECTION_ON) && !defined(PASS_BaseOnly)
    color = mix(color, ReflectionAt(place, normalize(normal)), _Mirroring);
#endif
    if ((_PostEffectType & 1) != 0) color = vec3(dot(color, vec3(0.3, 0.59, 0.11)));    // NormalGray
    if ((_PostEffectType & 4) != 0) color *= _PostEffectParam.rgb;                      // MultiColor
    fragmentColor = vec4(SeenThroughFog(color, place), surface.a);
#ifdef PASS_BaseOnly
    fragmentColor.rgb = min(fragmentColor.rgb, 0.94);    // white is reserved: it marks the sky in the reflection
#endif
#endif
}
#endif
