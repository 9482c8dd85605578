{
    "name": "Scene/GradientSky",
    "group": "MapPhong",
    "properties": {
        "_MainTex": "white",
        "_BlendTex": "white",
        "_MoonTex": "white",
        "_SpaceTex": "cube",
        "_Stretch": 16,
        "_Exposure": 1
    },
    "cull": "Off",
    "depthWrite": false,
    "keywords": ["SUN_ON", "MOON_ON", "SPACE_ON", "BLEND_ON"],
    "variants": []
}
---
// A sky whose colours run from the horizon to the top.
interpolated vec3 direction;

#ifdef VERTEX
void main() {
    direction = vertexPosition;
    gl_Position = SkyToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex, _BlendTex, _MoonTex;
uniform samplerCube _SpaceTex;
uniform float _Stretch;    // larger values make the colours of the horizon narrower
uniform float _Exposure, _BlendFactor;
uniform float _SunOffset;    // how much higher the sun appears than the direction of its light
uniform float _MoonAlpha, _SpaceAlpha;
uniform vec4 _SunColor, _MainLightDirection;
uniform vec4 _MoonDirSize;    // the direction in which its light shines; 1 / its size
uniform mat4 _SpaceTrans;

void main() {
    vec3 way = normalize(direction);
    way.y = max(way.y, -way.y - 0.1);    // water reflects directions below the horizon, and the sea ends a little below it
    vec2 place = vec2(0.5, 1.0 - pow(1.0 - clamp(way.y, 0.0, 1.0), max(_Stretch, 0.0) / 8.0));
    vec3 sky = texture(_MainTex, place).rgb;
#ifdef BLEND_ON
    sky = mix(sky, texture(_BlendTex, place).rgb, clamp(_BlendFactor, 0.0, 1.0));
#endif
#ifdef SPACE_ON
    sky += texture(_SpaceTex, mat3(_SpaceTrans) * way).rgb * _SpaceAlpha * place.y;    // fades towards the horizon
#endif
#ifdef SUN_ON
    vec3 sun = _MainLightDirection.xyz + vec3(0.0, _SunOffset, 0.0);    // may be zero when there is no light
    float near = max(dot(way, sun) * inversesqrt(max(dot(sun, sun), 1e-6)), 0.0);
    sky += _SunColor.rgb * (0.5 * pow(near, 12.0) + 2.0 * smoothstep(0.9975, 0.9985, near));
#endif
#ifdef MOON_ON
    vec3 moon = -_MoonDirSize.xyz, side = normalize(cross(vec3(0.0, 1.0, 0.001), moon));
    vec2 disc = vec2(dot(way, side), dot(way, cross(moon, side))) * _MoonDirSize.w + 0.5;
    float isThere = dot(way, moon) > 0.0 && disc == clamp(disc, 0.0, 1.0) ? 1.0 : 0.0;
    vec4 face = texture(_MoonTex, disc);
    sky = mix(sky, face.rgb, face.a * _MoonAlpha * isThere);
#endif
    fragmentColor = vec4(sky * _Exposure, 1.0);
}
#endif
