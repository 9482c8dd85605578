{
    "name": "Effect/LightPattern",
    "group": "Effect",
    "properties": {"_Texture": "black", "_Color": [1, 1, 1, 1], "_Size": 4},
    "cull": "Off",
    "depthWrite": false,
    "blend": "Add"
}
---
// For projectors: the moving light on the ground below water. The pattern is projected from above and repeats every "_Size"
// metres.
interpolated vec3 place;

#ifdef VERTEX
void main() {
    place = LocalToWorld(vertexPosition);
    gl_Position = WorldToClip(place);
}
#else
uniform sampler2D _Texture;
uniform vec4 _Color;
uniform float _Size;

void main() {
    vec3 light = texture(_Texture, place.xz / _Size).rgb * _Color.rgb;
    fragmentColor = vec4(SeenThroughFog(light, place) - SeenThroughFog(vec3(0.0), place), 1.0);
}
#endif
