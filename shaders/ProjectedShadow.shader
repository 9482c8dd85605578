{
    "name": "Scene/ProjectedShadow",
    "properties": {"_Color": [0, 0, 0, 0.45]},
    "depthWrite": false,
    "blend": "Alpha",
    "inScreens": true
}
---
// A shadow that a projector casts. The objects in front of the projector are drawn a second time with this shader.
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
    // Something clearly nearer to the light casts a shadow here. The margin covers the texture's inaccuracy.
    float reach = 1.0 - place.z + 0.015;
    vec2 step = 0.7 / vec2(textureSize(_ProjectionShadowTexture, 0));
    float shade = 0.0;
    for (int i = 0; i < 4; ++i) {
        vec2 way = vec2((i & 1) == 0 ? -step.x : step.x, i < 2 ? -step.y : step.y);
        shade += texture(_ProjectionShadowTexture, place.xy + way).r > reach ? 0.25 : 0.0;
    }
    // Shadows fade at the edge of the texture, where they would be cut off.
    vec2 rim = 1.0 - smoothstep(0.4, 0.5, abs(place.xy - 0.5));
    fragmentColor = InScreen(vec4(_Color.rgb, _Color.a * shade * rim.x * rim.y));
}
#endif
