{
    "name": "Effect/MeshParticle",
    "group": "Effect",
    "queue": 3000,
    "inScreens": true,
    "properties": {
        "_MainTex": "white",
        "_MaskTex": "white",
        "_Color": [1, 1, 1, 1],
        "_VertColor": [1, 1, 1, 1],
        "_BillboardScale": [0, 0, 0, 0],
        "_BillboardRot": [0, 0, 0, 0],
        "_UVAnimationSheet": [0, 0, 1, 1],
        "_UV0_ZW": [0, 0, 0, 0],
        "_SrcBlend": {"int": 5},
        "_DstBlend": {"int": 10}
    },
    "cull": "Off",
    "blend": ["_SrcBlend", "_DstBlend"],
    "depthWrite": false
}
---
// For the meshes of a MeshParticleRenderer. With "_DstBlend" 1, a mesh adds light to the picture.
interpolated vec2 uv;
interpolated vec2 maskUv;
interpolated vec4 tint;
interpolated vec3 place;

#ifdef VERTEX
uniform vec4 _MainTex_ST;
uniform vec4 _BillboardScale;      // w: 0 for a mesh that is oriented like its object
uniform vec4 _BillboardRot;        // degrees
uniform vec4 _UVAnimationSheet;    // left and bottom edge of the cell, number of columns and rows
uniform vec4 _UV0_ZW;              // how far the mask has moved

/// Rotates a position about z, then x, then y.
vec3 Turned(vec3 position, vec3 degrees) {
    vec3 s = sin(radians(degrees)), c = cos(radians(degrees));
    position.xy = vec2(c.z * position.x - s.z * position.y, s.z * position.x + c.z * position.y);
    position.yz = vec2(c.x * position.y - s.x * position.z, s.x * position.y + c.x * position.z);
    position.zx = vec2(c.y * position.z - s.y * position.x, s.y * position.z + c.y * position.x);
    return position;
}

void main() {
    uv = (vertexUv0.xy * _MainTex_ST.xy + _MainTex_ST.zw) / _UVAnimationSheet.zw + _UVAnimationSheet.xy;
    maskUv = vertexUv0.xy + _UV0_ZW.xy;
    tint = vertexColor;
    place = LocalToWorld(vertexPosition);
    if (_BillboardScale.w != 0.0) {
        // The rows of the view matrix are the camera's axes. The camera looks along its negative z axis.
        vec3 offset = Turned(vertexPosition * _BillboardScale.xyz, _BillboardRot.xyz) * vec3(1.0, 1.0, -1.0);
        place = LocalToWorld(vec3(0.0)) + offset * mat3(_View);
    }
    gl_Position = WorldToClip(place);
}
#else
uniform sampler2D _MainTex, _MaskTex;
uniform vec4 _Color, _VertColor;

void main() {
    vec4 color = texture(_MainTex, uv) * _Color * _VertColor * tint;
    color.a *= texture(_MaskTex, maskUv).r;
    fragmentColor = InScreen(vec4(SeenThroughFog(color.rgb, place), color.a));
}
#endif
