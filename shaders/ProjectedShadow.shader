{
    "name": "Scene/ProjectedShadow",
    "properties": {"_Color": [0, 0, 0, 0.45]},
    "depthWrite": false,
    "blend": "Alpha",
    "inScreens": true
}
---
// A shadow that a projector throws onto the things before it. They are drawn again with this, over what they show already.
interpolated vec4 picture;    // the place in the clip space of the projector

#ifdef VERTEX
uniform mat4 _ProjectionMatrix;

void main() {
    picture = _ProjectionMatrix * vec4(LocalToWorld(vertexPosition), 1.0);
    gl_Position = LocalToClip(vertexPosition);
}
#else
uniform sampler2D _ProjectionShadowTexture;    // from "Scene/ProjectedShadowCaster"
uniform vec4 _Color;

void main() {
    vec3 place = picture.xyz / picture.w * 0.5 + 0.5;
    if (place != clamp(place, 0.0, 1.0)) discard;
    // What lies nearer to the light, by more than the texture can tell, takes it away.
    float reach = 1.0 - place.z + 0.015;
    vec2 step = 0.7 / vec2(textureSize(_ProjectionShadowTexture, 0));
    float shade = 0.0;
    for (int i = 0; i < 4; ++i) {
        vec2 way = vec2((i & 1) == 0 ? -step.x : step.x, i < 2 ? -step.y : step.y);
        shade += texture(_ProjectionShadowTexture, place.xy + way).r > reach ? 0.25 : 0.0;
    }
    // What is cut off at the rim of the picture fades there.
    vec2 rim = 1.0 - smoothstep(0.4, 0.5, abs(place.xy - 0.5));
    fragmentColor = InScreen(vec4(_Color.rgb, _Color.a * shade * rim.x * rim.y));
}
#endif
