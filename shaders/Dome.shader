{
    "name": "Scene/Dome",
    "group": "MapPhong",
    "properties": {"_MainTex": "white"},
    "cull": "Off",
    "depthWrite": false
}
---
// The sky dome of a map. The texture runs from the horizon to the top. The sky darkens with the fog's colour, and then stars
// appear.
interpolated vec3 direction;

#ifdef VERTEX
void main() {
    direction = vertexPosition;
    gl_Position = SkyToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST;
uniform vec4 _MainLightDirection, _MainLightColor;    // towards the light

vec3 Picture(float height) { return texture(_MainTex, vec2(0.5, height) * _MainTex_ST.xy + _MainTex_ST.zw).rgb; }

/// The brightness of a star in this direction. Space is divided into cells, and a few of them contain a star.
float StarAt(vec3 way) {
    vec3 place = way * 60.0, cell = floor(place);
    float chance = fract(sin(dot(cell, vec3(12.99, 78.23, 37.72))) * 43758.55);
    return smoothstep(0.975, 1.0, chance) * (1.0 - smoothstep(0.1, 0.35, distance(place, cell + 0.5)));
}

void main() {
    vec3 way = normalize(direction);
    way.y = max(way.y, -way.y - 0.1);    // water reflects directions below the horizon, and the sea ends a little below it
    vec3 sky = Picture(clamp(way.y, 0.01, 0.99));
    if (_FogColor.a > 0.5) {
        // The horizon always has the colour of the fog, at any time of day. The rest of the sky is tinted alike.
        vec3 light = _FogColor.rgb / max(Picture(0.01), 0.01);
        float night = clamp(1.5 - 2.5 * light.g, 0.0, 1.0);
        sky = sky * light + night * way.y * StarAt(way);
    }
    // The sun, and the moon at night.
    float near = max(dot(way, _MainLightDirection.xyz), 0.0), strength = max(max(_MainLightColor.r, _MainLightColor.g), _MainLightColor.b);
    vec3 face = 0.5 + 0.5 * _MainLightColor.rgb / max(strength, 1e-3);
    sky = mix(sky + _MainLightColor.rgb * 0.2 * pow(near, 40.0), face, smoothstep(0.9988, 0.9993, near) * min(strength * 5.0, 1.0));
    fragmentColor = vec4(sky, 1.0);
}
#endif
