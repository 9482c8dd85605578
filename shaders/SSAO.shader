{
    "name": "Pipeline/SSAO",
    "cull": "Off",
    "depthTest": "Always",
    "depthWrite": false,
    "passes": [{"name": "Occlusion"}, {"name": "BlurAcross"}, {"name": "BlurDown"}, {"name": "Finish"}]
}
---
// Calculates how much light reaches each pixel from the depths around it. Red is the light; green and blue are the depth, which
// the blurs need.
interpolated vec2 uv;

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    gl_Position = vec4(vertexPosition.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _SSAOParams;    // intensity, radius, fraction of the screen's size, number of samples

#ifdef PASS_Occlusion
uniform mat4 _InverseViewProjection;

const float greatestPart = 0.1;    // of the picture's height; otherwise near objects would read pixels of the whole screen

vec3 Unproject(vec2 at, float depth) {
    vec4 place = _InverseViewProjection * vec4(vec3(at, depth) * 2.0 - 1.0, 1.0);
    return place.xyz / place.w;
}
float DepthAt(vec2 at) { return textureLod(_CameraDepthTexture, at, 0.0).r; }
vec3 PlaceAt(vec2 at) { return Unproject(at, DepthAt(at)); }

/// A vector along the surface. Of the two neighbours the nearer one is used, because the other may be on another surface.
vec3 Along(vec3 place, vec2 step) {
    vec3 forth = PlaceAt(uv + step) - place, back = place - PlaceAt(uv - step);
    return dot(forth, forth) < dot(back, back) ? forth : back;
}

void main() {
    vec2 pixel = 1.0 / vec2(textureSize(_CameraDepthTexture, 0));
    float depth = DepthAt(uv);
    vec3 place = Unproject(uv, depth), toCamera = _WorldSpaceCameraPos.xyz - place;
    float way = length(toCamera);
    vec3 normal = normalize(cross(Along(place, vec2(0.0, pixel.y)), Along(place, vec2(pixel.x, 0.0))));
    normal *= sign(dot(normal, toCamera));
    float radius = max(_SSAOParams.y, 1e-3), count = clamp(_SSAOParams.w, 1.0, 64.0);
    float height = distance(Unproject(uv + vec2(0.0, 0.01), depth), place) * 100.0;    // of the picture in metres, at that depth
    float size = min(radius / height, greatestPart);
    vec2 spread = vec2(size * pixel.x / pixel.y, size);

    // Reads along a spiral that is rotated differently for each pixel. The blurs remove the pattern.
    ivec2 corner = ivec2(gl_FragCoord.xy) & 3;
    float turn = float(corner.x * 4 + corner.y) * 0.3927, taken = 0.0;
    for (float i = 0.5; i < count; i += 1.0) {
        float angle = turn + i * 2.4, far = sqrt(i / count);
        vec3 other = PlaceAt(uv + vec2(cos(angle), sin(angle)) * spread * far) - place;
        // Anything above the surface blocks light. The margin grows with the distance, where depth values are less exact.
        float rise = dot(other, normal) - 0.02 * radius - 0.002 * way;
        float part = dot(other, other) / (radius * radius);
        taken += max(rise, 0.0) * inversesqrt(dot(other, other) + 1e-6) * max(1.0 - part, 0.0);
    }
    float left = depth < 1.0 ? clamp(1.0 - _SSAOParams.x * taken * 2.0 / count, 0.0, 1.0) : 1.0;
    float far = min(way / 256.0, 1.0) * 255.0;
    fragmentColor = vec4(left, floor(far) / 255.0, fract(far), 1.0);
}
#else
#ifdef PASS_Finish
void main() { fragmentColor = vec4(textureLod(_MainTex, uv, 0.0).rrr, 1.0); }
#else
#ifdef PASS_BlurAcross
const vec2 direction = vec2(1.0, 0.0);
#else
const vec2 direction = vec2(0.0, 1.0);
#endif

float DepthOf(vec4 pixel) { return pixel.g + pixel.b / 255.0; }

void main() {
    vec2 step = direction / vec2(textureSize(_MainTex, 0));
    vec4 here = textureLod(_MainTex, uv, 0.0);
    float depth = DepthOf(here), sum = here.r, weights = 1.0;
    for (float i = -2.0; i <= 2.0; i += 1.0) {
        if (i == 0.0) continue;
        vec4 other = textureLod(_MainTex, uv + step * i, 0.0);
        float weight = max(1.0 - abs(DepthOf(other) - depth) * 40.0 / (depth + 0.004), 0.0);    // does not blur across edges
        sum += other.r * weight;
        weights += weight;
    }
    fragmentColor = vec4(sum / weights, here.gb, 1.0);
}
#endif
#endif
#endif
