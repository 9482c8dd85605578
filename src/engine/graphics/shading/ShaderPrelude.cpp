/*
 * Holds the GLSL that Shader::Compile puts around the code of each shader. The first text goes
 * before the code in every stage, and the macros defined ahead of it decide which inputs, uniforms
 * and functions it declares. The screen text is added in front of the code of shaders with
 * "inScreens". The last one follows the code of skinned vertex stages and provides their real
 * main. The first and the last belong together: one renames the shader's main and declares the
 * unbent inputs, the other undoes the renaming and fills the variables that the shader reads.
 */
#include "engine/graphics/shading/ShaderPrelude.h"

namespace engine {

// Mesh data must use these attribute locations; instanceMatrix, a mat4, takes 8 to 11, so the
// bones start at 12. NormalToWorld multiplies by cross products of the columns: a scale of (2, 1,
// 1) gives factors (1, 2, 2), so the normal (1, 1, 0) turns towards (1, 2, 0), as the inverse
// transpose would have it. Linear fog from 10 to 50 leaves (50 - 20) / 40 = 0.75 of a colour at
// distance 20. The loop in LightAt visits only set bits: _ObjectLights of 6 adds light 1, then
// light 2. Its 32 bits match the 32 entries of the light arrays.
const char* const shaderPrelude = R"(
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp samplerCube;
precision highp sampler2DShadow;
precision highp image2D;

uniform mat4 _View, _Projection, _ViewProjection;
uniform vec4 _WorldSpaceCameraPos;
uniform vec4 _ScreenParams;    // width, height, 1 + 1 / width, 1 + 1 / height
uniform vec4 _Time;            // t / 20, t, 2 t, 3 t in seconds

uniform vec4 _AmbientLight[3];    // from above, from the sides, and from below
/// The ambient light that reaches a surface from the side to which its normal points.
vec3 AmbientAt(vec3 normal) {
    return mix(_AmbientLight[1].rgb, normal.y > 0.0 ? _AmbientLight[0].rgb : _AmbientLight[2].rgb, abs(normal.y));
}

#ifdef VERTEX
#define interpolated out
invariant gl_Position;    // passes that test for equal depth rely on it
#ifdef SKINNED
layout(location = 0) in vec3 unbentPosition;
layout(location = 1) in vec3 unbentNormal;
layout(location = 2) in vec4 unbentTangent;
layout(location = 12) in uvec4 vertexBones;
layout(location = 13) in vec4 vertexWeights;
vec3 vertexPosition, vertexNormal;
vec4 vertexTangent;
#define main ShaderMain    // the real main is in skinnedMain; it first moves the vertex with its bones
#else
layout(location = 0) in vec3 vertexPosition;
layout(location = 1) in vec3 vertexNormal;
layout(location = 2) in vec4 vertexTangent;
#endif
layout(location = 3) in vec4 vertexColor;
layout(location = 4) in vec4 vertexUv0;
layout(location = 5) in vec4 vertexUv1;
layout(location = 6) in vec4 vertexUv2;
layout(location = 7) in vec4 vertexUv3;
#ifdef INSTANCED
layout(location = 8) in mat4 instanceMatrix;
#define objectToWorld instanceMatrix
#define instanceIndex gl_InstanceID
#else
uniform mat4 _ObjectToWorld;
#define objectToWorld _ObjectToWorld
#define instanceIndex 0
#endif

vec3 LocalToWorld(vec3 position) { return (objectToWorld * vec4(position, 1.0)).xyz; }
vec4 WorldToClip(vec3 position) { return _ViewProjection * vec4(position, 1.0); }
vec4 LocalToClip(vec3 position) { return WorldToClip(LocalToWorld(position)); }
/// For a sky, which surrounds every camera and is behind everything, also in a mirror.
vec4 SkyToClip(vec3 direction) { return (_Projection * vec4(mat3(_View) * direction, 1.0)).xyww; }
vec3 DirectionToWorld(vec3 direction) { return mat3(objectToWorld) * direction; }
vec3 NormalToWorld(vec3 normal) {
    // Also right for uneven scales, without an inverse matrix. In a mirror image the cross products point inwards.
    mat3 m = mat3(objectToWorld), across = mat3(cross(m[1], m[2]), cross(m[2], m[0]), cross(m[0], m[1]));
    return normalize(across * normal) * (dot(m[0], across[0]) < 0.0 ? -1.0 : 1.0);
}

#ifdef PASS_ShadowCaster
uniform vec4 _LightDirection;    // towards the light
uniform vec4 _ShadowBias;        // along the light, and along the normal where the light grazes the surface

/// Moves the surface a little, as it would otherwise cast shadows on itself.
vec4 WorldToShadowMap(vec3 position, vec3 normal) {
    float grazing = 1.0 - clamp(dot(normal, _LightDirection.xyz), 0.0, 1.0);
    vec4 place = WorldToClip(position + _LightDirection.xyz * _ShadowBias.x + normal * grazing * _ShadowBias.y);
    place.z = max(place.z, -place.w);    // what is in front of the near plane casts its shadow too
    return place;
}
#endif
#endif

#ifdef FRAGMENT
#define interpolated in
layout(location = 0) out vec4 fragmentColor;

/// The texture coordinates of a position in the world, for pictures of the whole screen: a mirror image, or the scene behind a
/// surface.
vec2 ScreenPlace(vec3 position) {
    vec4 place = _ViewProjection * vec4(position, 1.0);
    return place.xy / place.w * 0.5 + 0.5;
}

uniform sampler2D _CameraDepthTexture;    // of opaque objects; reads as far away if the camera has none
uniform vec4 _PictureCorner;              // the pixel where the camera's picture begins, if it covers a part of the screen

/// The distance in front of the camera that a value of the depth buffer stands for.
float WayToDepth(float depth) {
    float z = depth * 2.0 - 1.0;
    return (z * _Projection[3].w - _Projection[3].z) / (z * _Projection[2].w - _Projection[2].z);
}
/// The distance from this fragment to the opaque surface behind it.
float RoomBehind() {
    // The depth has as many pixels as the picture, which may be drawn smaller than it appears.
    vec2 at = (gl_FragCoord.xy - _PictureCorner.xy) / vec2(textureSize(_CameraDepthTexture, 0));
    return WayToDepth(texture(_CameraDepthTexture, at).r) - WayToDepth(gl_FragCoord.z);
}

/// How much something at this position hides a figure from the camera, from 0 to 1. It does so inside a tube that widens towards
/// the camera, so that a tree right in front of it doesn't fill the picture. The tube's lower limit rises from the figure's knees
/// to the camera, as roofs below it don't hide the figure. In a far view, nothing does.
float HidingPart(vec3 position, vec3 feet) {
    vec3 chest = feet + vec3(0.0, 1.4, 0.0), toCamera = _WorldSpaceCameraPos.xyz - chest, way = position - chest;
    float far = length(toCamera), ahead = dot(way, toCamera) / far;
    vec3 aside = way - toCamera * (ahead / far);
    float inside = min(min(1.3 + 0.08 * ahead - length(aside), ahead - 0.3), min(aside.y + 0.9, 30.0 - far));    // in metres
    return clamp(inside / 0.5, 0.0, 1.0);
}
#endif

#ifdef LIGHTMAP_ON
uniform sampler2D _Lightmap;
// Scale and offset. Instanced draws have a table of them.
#if defined(INSTANCED) && defined(VERTEX)
layout(std140) uniform InstancingPerDraw { vec4 _LightmapPlaces[1024]; };
#define _LightmapPlace _LightmapPlaces[instanceIndex]
#else
uniform vec4 _LightmapPlace;
#endif
#endif

#ifdef FRAGMENT
uniform vec4 _FogColor;    // a: the fog mode; 0: no fog
uniform vec4 _FogRange;    // start, end, density

// Height fog, which fills low places.
uniform bool ENABLE_HEIGHT_FOG;
uniform vec4 _FogHightColor;
uniform vec4 _HightFogParam1;    // x: density; y: power of the whole; z, w: powers of the depth below its top and of the distance
uniform vec4 _HightFogParam2;    // x, y: the height below which it is full, and its top; z, w: the distances of the same

vec3 SeenThroughMist(vec3 color, float height, float way) {
    vec4 range = _HightFogParam2;
    vec2 part = vec2(range.y - height, way - range.z) / max(range.yw - range.xz, 1e-3);
    // The same as pow(pow(part.x, z) * pow(part.y, w), y), with a single exp2.
    float full = exp2(dot(log2(clamp(part, 1e-5, 1.0)), _HightFogParam1.zw) * _HightFogParam1.y);
    return mix(color, _FogHightColor.rgb, clamp(_HightFogParam1.x * full, 0.0, 1.0));
}

/// The colour of a surface as the camera sees it through the fog.
vec3 SeenThroughFog(vec3 color, vec3 position) {
    float way = distance(position, _WorldSpaceCameraPos.xyz), thick = way * _FogRange.z;
    if (ENABLE_HEIGHT_FOG) color = SeenThroughMist(color, position.y, way);
    float left = _FogColor.a < 0.5 ? 1.0
               : _FogColor.a < 1.5 ? clamp((_FogRange.y - way) / max(_FogRange.y - _FogRange.x, 1e-3), 0.0, 1.0)
               : exp(_FogColor.a < 2.5 ? -thick : -thick * thick);
    return mix(_FogColor.rgb, color, left);
}
#endif

#if defined(LIT) && defined(FRAGMENT)
uniform vec4 _SubtractiveShadowColor;
uniform vec4 _MainLightDirection, _MainLightColor;    // towards the light
uniform bool _MIXED_LIGHTING_SUBTRACTIVE;

// Variants, not uniforms: what is switched off then costs nothing, even if a GPU evaluates both sides of a condition.
#if defined(_MAIN_LIGHT_SHADOWS) || defined(_MAIN_LIGHT_SHADOWS_SCREEN)
uniform sampler2DShadow _MainLightShadowmapTexture;
uniform mat4 _MainLightWorldToShadow[5];              // one for each cascade; the last one leads to a place without shadows
uniform vec4 _MainLightShadowParams;                  // x: strength
uniform vec4 _MainLightShadowmapSize;                 // 1 / width, 1 / height
uniform vec4 _CascadeShadowSplitSpheres0, _CascadeShadowSplitSpheres1, _CascadeShadowSplitSpheres2, _CascadeShadowSplitSpheres3;
uniform vec4 _CascadeShadowSplitSphereRadii;          // squared radii

int CascadeAt(vec3 position) {
#ifdef _MAIN_LIGHT_SHADOWS_CASCADE
    vec3 a = position - _CascadeShadowSplitSpheres0.xyz, b = position - _CascadeShadowSplitSpheres1.xyz;
    vec3 c = position - _CascadeShadowSplitSpheres2.xyz, d = position - _CascadeShadowSplitSpheres3.xyz;
    // Not quite to the edge of each sphere, as the edges of its tile are empty.
    bvec4 isInside = lessThan(vec4(dot(a, a), dot(b, b), dot(c, c), dot(d, d)), _CascadeShadowSplitSphereRadii * 0.96);
    return isInside.x ? 0 : isInside.y ? 1 : isInside.z ? 2 : isInside.w ? 3 : 4;
#else
    return 0;
#endif
}

/// How much of the main light reaches a surface that faces it; 1 outside of all shadows.
float ShadowAt(vec3 position, vec3 normal) {
    mat4 toMap = _MainLightWorldToShadow[CascadeAt(position)];
    // Where the light grazes a surface, the texels around it contain the surface itself. So look up a place above it.
    float texel = 1.0 / (float(textureSize(_MainLightShadowmapTexture, 0).x) * max(length(vec3(toMap[0].x, toMap[1].x, toMap[2].x)), 1e-6));
    float grazing = length(cross(normal, _MainLightDirection.xyz));
#ifdef _SHADOWS_SOFT
    vec3 place = (toMap * vec4(position + normal * grazing * texel * 2.5, 1.0)).xyz;
    vec2 step = _MainLightShadowmapSize.xy * 0.75;
    float arriving = 0.0;
    if (dot(normal, _MainLightDirection.xyz) > 0.0)    // a surface that faces away from the light needs no look-up
        for (int i = 0; i < 4; ++i)
            arriving += 0.25 * texture(_MainLightShadowmapTexture, place + vec3((i & 1) == 0 ? -step.x : step.x, i < 2 ? -step.y : step.y, 0.0));
#else
    vec3 place = (toMap * vec4(position + normal * grazing * texel * 1.5, 1.0)).xyz;
    float arriving = texture(_MainLightShadowmapTexture, place);
#endif
    return mix(1.0, arriving, _MainLightShadowParams.x);
}
#else
float ShadowAt(vec3 position, vec3 normal) { return 1.0; }
#endif

#ifdef _ADDITIONAL_LIGHTS
uniform int _ObjectLights;                     // a bit for each place in these lists whose light reaches the object
uniform vec4 _AdditionalLightsPosition[32];    // w is 0 for a direction towards the light
uniform vec4 _AdditionalLightsColor[32];
uniform vec4 _AdditionalLightsAttenuation[32]; // x: the range
uniform vec4 _AdditionalLightsSpot[32];        // its direction, and the cosine of half its cone

vec3 AdditionalLightAt(int light, vec3 position, vec3 normal) {
    vec4 source = _AdditionalLightsPosition[light];
    vec3 way = source.xyz - position * source.w;
    float distance = length(way);
    vec3 towards = way / max(distance, 1e-4);
    float strength = max(dot(normal, towards), 0.0);
    if (source.w > 0.0) {
        float part = min(distance / _AdditionalLightsAttenuation[light].x, 1.0);
        vec4 spot = _AdditionalLightsSpot[light];
        float cone = smoothstep(spot.w, mix(spot.w, 1.001, 0.5), dot(spot.xyz, -towards));
        strength *= (1.0 - part * part) * (1.0 - part * part) * (spot.w < -0.5 ? 1.0 : cone);
    }
    return _AdditionalLightsColor[light].rgb * strength;
}
#endif

#ifdef REFLECTION_ON
uniform samplerCube _ReflectionMap;
uniform float _ReflectionIntensity;

/// The surroundings that a surface reflects.
vec3 ReflectionAt(vec3 position, vec3 normal) {
    return texture(_ReflectionMap, reflect(position - _WorldSpaceCameraPos.xyz, normal)).rgb * _ReflectionIntensity;
}
#endif

/// All light that reaches a surface. `baked` is the value of its lightmap, white without one.
vec3 LightAt(vec3 position, vec3 normal, vec3 baked) {
    float arriving = ShadowAt(position, normal);
    vec3 sun = _MainLightColor.rgb * max(dot(normal, _MainLightDirection.xyz), 0.0);
    vec3 light = AmbientAt(normal) * baked + sun * arriving;
#ifdef LIGHTMAP_ON
    // The lightmap already contains the main light, so a shadow subtracts it.
    if (_MIXED_LIGHTING_SUBTRACTIVE) light = min(baked, max(baked - sun * (1.0 - arriving), _SubtractiveShadowColor.rgb));
#endif
#ifdef _ADDITIONAL_LIGHTS
    for (uint rest = uint(_ObjectLights); rest != 0u; rest &= rest - 1u) light += AdditionalLightAt(findLSB(rest), position, normal);
#endif
    return light;
}
#endif
)";

// Nothing calls InScreen by itself; the shader's fragment code has to pass its colour through it.
// _PostEffectType is a set of bits, so 3 asks for both clipping and grey. The clip rectangle is in
// pixels of the screen, so the fragment's place is scaled first: with _CoarserPixels.x at 1, a
// pixel is twice as wide, and 100.5 becomes 201. The grey weights add up to 1, so white stays
// white, while pure red becomes 0.3. While the clipping bit is off the rectangle is ignored, so
// its default of zeros hides nothing.
const char* const screenPrelude = R"(
#ifdef FRAGMENT
uniform int _PostEffectType;       // bits as in optimizeshaderkeywordasset.asset
uniform vec4 _ClipRect;            // left, bottom, right and top in pixels
uniform float _AlphaMultiplier;    // of the canvas groups around it
uniform vec4 _CoarserPixels;       // how much wider and higher pixels are than those of the screen; 0: the same

/// A colour as a screen shows it: nothing outside the clip rectangle, grey on request, and faded with its canvas groups.
vec4 InScreen(vec4 color) {
    bool isClipped = (_PostEffectType & 2) != 0;    // Mask_ClipRect
    vec2 pixel = gl_FragCoord.xy * (1.0 + _CoarserPixels.xy);
    if (isClipped && (any(lessThan(pixel, _ClipRect.xy)) || any(greaterThan(pixel, _ClipRect.zw)))) discard;
    if ((_PostEffectType & 1) != 0) color.rgb = vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11)));    // NormalGray
    return vec4(color.rgb, color.a * _AlphaMultiplier);
}
#endif
)";

// Blends the rows of up to four bone matrices and applies the result before ShaderMain runs. Each
// bone has three rows, the fourth being (0, 0, 0, 1), so bone 5 starts at row 15 and 768 rows hold
// 256 bones. Multiplying by pullingBones drops unused influences, and the division makes the rest
// add up to 1: weights 0.5, 0.3 and 0.2 with only two bones in use become 0.625 and 0.375. The
// lower limit avoids a division by zero. In std140 the rows begin at byte 16, after pullingBones,
// and the buffer must be filled that way.
const char* const skinnedMain = R"(
#undef main
layout(std140) uniform Bones {
    vec4 pullingBones;      // 1 for each bone that is used
    vec4 boneRows[768];     // three for each bone
};

void main() {
    vec4 weights = vertexWeights * pullingBones;
    weights /= max(dot(weights, vec4(1.0)), 1e-6);
    vec4 x = vec4(0.0), y = vec4(0.0), z = vec4(0.0);
    for (int i = 0; i < 4; ++i) {
        int row = int(vertexBones[i]) * 3;
        x += boneRows[row] * weights[i];
        y += boneRows[row + 1] * weights[i];
        z += boneRows[row + 2] * weights[i];
    }
    vec4 position = vec4(unbentPosition, 1.0);
    vertexPosition = vec3(dot(x, position), dot(y, position), dot(z, position));
    vertexNormal = normalize(vec3(dot(x.xyz, unbentNormal), dot(y.xyz, unbentNormal), dot(z.xyz, unbentNormal)));
    vec3 tangent = unbentTangent.xyz;
    vertexTangent = vec4(normalize(vec3(dot(x.xyz, tangent), dot(y.xyz, tangent), dot(z.xyz, tangent))), unbentTangent.w);
    ShaderMain();
}
)";

}    // namespace engine
