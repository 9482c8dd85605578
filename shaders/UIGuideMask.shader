{
    "name": "UI/GuideMask",
    "queue": 3000,
    "properties": {
        "_MainTex": "white",
        "_Color": [0, 0, 0, 0.7],
        "_Radius": 2,
        "_Center_X": 0.5,
        "_Center_Y": 0.5,
        "_Center_XR": 0.5,
        "_Center_YR": 0.5
    },
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "blend": "Alpha",
    "keywords": ["CAMERA_IMAGE"],
    "variants": [["CAMERA_IMAGE"]]
}
---
// Darkens the screen except for a capsule around the line between two places: as an image above everything or, with CAMERA_IMAGE,
// as a post effect on the finished picture.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
#ifdef CAMERA_IMAGE
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
#else
    gl_Position = LocalToClip(vertexPosition);
#endif
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Color;
uniform float _Radius, _Center_X, _Center_Y, _Center_XR, _Center_YR;

// Lengths are fractions of the screen's height.

// "_Radius" is the distance from a corner of the lit rectangle to one end plus that to the other, in fractions of the screen's
// width and height. This calculates the rectangle's short side from it. The capsule must reach that corner.
float FindThickness(float aspect) {
    bool isWide = _Center_XR > _Center_X;
    float apart = isWide ? _Center_XR - _Center_X : _Center_YR - _Center_Y;
    float slope = isWide ? 1.0 / aspect : aspect;
    float b = apart * (2.0 * slope - 1.0) + sqrt(2.0) * _Radius;
    float c = max(_Radius * _Radius - apart * apart, 0.0);
    float side = 2.0 * c / max(b + sqrt(max(b * b + 4.0 * slope * (slope - 1.0) * c, 0.0)), 0.0001);
    return side * (isWide ? 1.0 : aspect) / sqrt(2.0);
}

void main() {
    float pixel = abs(dFdy(uv.y));
    vec2 scale = vec2(pixel / abs(dFdx(uv.x)), 1.0);
    vec2 start = vec2(_Center_X, _Center_Y) * scale, way = vec2(_Center_XR, _Center_YR) * scale - start;
    vec2 place = uv * scale - start;
    vec2 beside = place - way * clamp(dot(place, way) / max(dot(way, way), 0.000001), 0.0, 1.0);
    float darkness = _Color.a * smoothstep(-2.0 * pixel, 2.0 * pixel, length(beside) - FindThickness(scale.x) - 2.0 * pixel);
#ifdef CAMERA_IMAGE
    fragmentColor = vec4(mix(texture(_MainTex, uv).rgb, _Color.rgb, darkness), 1.0);
#else
    fragmentColor = vec4(_Color.rgb, darkness);
#endif
}
#endif
