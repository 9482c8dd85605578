{
    "name": "Scene/MirrorSurface",
    "group": "MapPhong",
    "queue": 2000,
    "properties": {"_Color": [1, 1, 1, 1]},
    "passes": [{"tag": "Forward"}, {"tag": "DepthOnly", "colorMask": 0}]
}
---
// Shows the picture of a `MirrorReflection`. "_Color" tints the glass.
interpolated vec3 place;

#ifdef VERTEX
void main() {
    place = LocalToWorld(vertexPosition);
    gl_Position = WorldToClip(place);
}
#else
uniform sampler2D _ReflectTexture;
uniform vec4 _Color;

void main() {
    vec3 color = texture(_ReflectTexture, ScreenPlace(place)).rgb * _Color.rgb;
    fragmentColor = vec4(SeenThroughFog(color, place), 1.0);
}
#endif
