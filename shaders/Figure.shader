{
    "name": "Actor/Figure",
    "group": "MapPhong",
    "queue": 2000,
    "inScreens": true,
    "properties": {
        "_MainTex": "white",
        "_Color": [1, 1, 1, 1],
        "_Diffuse_color": [1, 1, 1, 1],
        "_MainColor": [1, 1, 1, 1],
        "_RimIntensity": 0,
        "_RimFresnel": 4,
        "_PostEffectParam": [1, 1, 1, 1],
        "_PostEffectTex": "white",
        "_CullMode": {"int": 2},
        "_SrcBlend": {"int": 1},
        "_DstBlend": {"int": 0},
        "_ZWrite": {"int": 1}
    },
    "cull": "_CullMode",
    "passes": [
        {"tag": "Forward", "lit": true, "blend": ["_SrcBlend", "_DstBlend"], "depthWrite": "_ZWrite", "keywords": ["ENABLE_RIM"]},
        {"tag": "Forward_Mid", "lit": true, "blend": ["_SrcBlend", "_DstBlend"], "depthWrite": "_ZWrite"},
        {"tag": "DepthOnly", "colorMask": 0},
        {"tag": "DepthOnly_Mid", "colorMask": 0},
        {"tag": "ShadowCaster", "colorMask": 0}
    ]
}
---
// Figures and their effects. The opacity of "_Diffuse_color" fades a figure. The texture's opacity is ignored, so fading needs no
// variants for "ENABLE_ALPHA_BLEND" and "ENABLE_MAIN_TEX_USE_CHANNEL_RGB".
interpolated vec2 uv;
#ifdef LIT
interpolated vec3 place;
interpolated vec3 normal;
interpolated vec3 tint;
#endif

#ifdef VERTEX
uniform vec4 _MainTex_ST;

void main() {
    uv = vertexUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    vec3 position = LocalToWorld(vertexPosition);
#ifdef LIT
    place = position;
    normal = NormalToWorld(vertexNormal);
    tint = vertexColor.rgb;
#endif
#ifdef PASS_ShadowCaster
    gl_Position = WorldToShadowMap(position, NormalToWorld(vertexNormal));
#else
    gl_Position = WorldToClip(position);
#endif
}
#else
uniform sampler2D _MainTex, _PostEffectTex;
uniform vec4 _Color, _Diffuse_color, _MainColor;
uniform float _RimIntensity, _RimFresnel;
uniform vec4 _PostEffectParam, _PostEffectTex_ST;

void main() {
    // Dissolve: the parts where the texture is dark disappear first, the white ones in the last step.
    if ((_PostEffectType & 8) != 0) {
        float lasting = texture(_PostEffectTex, uv * _PostEffectTex_ST.xy + _PostEffectTex_ST.zw).r;
        if (lasting < _PostEffectParam.x * 1.01) discard;
    }
#ifdef PASS_ShadowCaster
    // The shadow of a fading figure gets thinner: more and more of each 4 x 4 texels stay empty.
    ivec2 at = ivec2(gl_FragCoord.xy);
    int mixed = at.x ^ at.y, rank = (mixed & 1) * 8 + (at.y & 1) * 4 + (mixed & 2) + (at.y >> 1 & 1);
    if (_Diffuse_color.a * 16.0 <= float(rank)) discard;
#endif
#ifdef LIT
    vec4 surface = vec4(texture(_MainTex, uv).rgb, 1.0) * _Color * _Diffuse_color * _MainColor;
    vec3 color = surface.rgb * tint * LightAt(place, normalize(normal), vec3(1.0));
#ifdef ENABLE_RIM
    float facing = clamp(dot(normalize(normal), normalize(_WorldSpaceCameraPos.xyz - place)), 0.0, 0.9999);
    color += _RimIntensity * pow(1.0 - facing, _RimFresnel);
#endif
    vec4 seen = InScreen(vec4(color, surface.a));
    if ((_PostEffectType & 4) != 0) seen.rgb *= _PostEffectParam.rgb;    // MultiColor
    fragmentColor = vec4(SeenThroughFog(seen.rgb, place), seen.a);
#endif
}
#endif
