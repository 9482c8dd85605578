{
    "name": "Scene/Sky",
    "group": "MapPhong",
    "properties": {
        "_TopColor": "#4f97d6",
        "_HorizonColor": "#d6ebf0",
        "_SunColor": "#fff3d0"
    },
    "cull": "Off",
    "depthWrite": false
}
---
interpolated vec3 direction;

#ifdef VERTEX
void main() {
    direction = vertexPosition;
    gl_Position = SkyToClip(vertexPosition);
}
#else
uniform vec4 _TopColor, _HorizonColor, _SunColor;
uniform vec4 _MainLightDirection;    // towards the light

void main() {
    vec3 way = normalize(vec3(direction.x, abs(direction.y), direction.z));    // water reflects directions below the horizon
    vec3 sky = mix(_HorizonColor.rgb, _TopColor.rgb, pow(clamp(way.y * 1.4, 0.0, 1.0), 0.6));
    float near = max(dot(way, _MainLightDirection.xyz), 0.0);
    sky += _SunColor.rgb * (0.25 * pow(near, 12.0) + smoothstep(0.9975, 0.9985, near));
    fragmentColor = vec4(sky, 1.0);
}
#endif
