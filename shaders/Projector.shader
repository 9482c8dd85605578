{
    "name": "Scene/Projector",
    "properties": {
        "_Texture": "white",
        "_Color": [1, 1, 1, 1],
        "_SrcBlend": {"int": 5},
        "_DstBlend": {"int": 10}
    },
    "depthWrite": false,
    "blend": ["_SrcBlend", "_DstBlend"]
}
---
// The picture that a projector casts. The objects in front of the projector are drawn a second time with this shader.
interpolated vec4 picture;    // x / w and y / w across the picture; z from the near plane to the far one

#ifdef VERTEX
uniform mat4 _ProjectionMatrix;

void main() {
    picture = _ProjectionMatrix * vec4(LocalToWorld(vertexPosition), 1.0);
    gl_Position = LocalToClip(vertexPosition);
}
#else
uniform sampler2D _Texture;
uniform vec4 _Color;

void main() {
    vec3 place = vec3(picture.xy / picture.w, picture.z);
    if (place != clamp(place, 0.0, 1.0)) discard;
    fragmentColor = texture(_Texture, place.xy) * _Color;
}
#endif
