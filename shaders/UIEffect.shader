{
    "name": "UI/Effect",
    "queue": 3000,
    "properties": {
        "_MainTex": "white",
        "_BlurDistance": 0,
        "_OverlayTex": "white",
        "_OverlayColorMode": {"int": 0},
        "_OverlaySpeed": 0,
        "_HighlightColor": [1, 1, 1, 1],
        "_HighlightColorMode": {"int": 0},
        "_ShadowColor": [0, 0, 0, 1],
        "_ShadowColorMode": {"int": 0},
        "_HighlightOffset": [0, 0, 0, 0],
        "_GrayLerp": 1,
        "_Stencil": {"int": 0},
        "_StencilComp": {"int": 8},
        "_StencilOp": {"int": 0},
        "_StencilReadMask": {"int": 255},
        "_StencilWriteMask": {"int": 255},
        "_ColorMask": {"int": 15},
        "_AlphaClip": {"int": 0}
    },
    "cull": "Off",
    "depthWrite": false,
    "blend": "Alpha",
    "colorMask": "_ColorMask",
    "stencil": {"reference": "_Stencil", "compare": "_StencilComp", "pass": "_StencilOp",
                "readMask": "_StencilReadMask", "writeMask": "_StencilWriteMask"},
    "keywords": ["UIEFFECT_BLUR", "UIEFFECT_OVERLAY", "UIEFFECT_OVERLAY_ANIMATION", "UIEFFECT_INNER_BEVEL",
                 "UIEFFECT_GRAYSCALE", "UIEFFECT_GRAYSCALE_LERP"]
}
---
// Images and letters with any of these effects, applied in this order: a blur, an overlay texture, a bevel, less colour.
interpolated vec2 uv;
interpolated vec4 tint;
#if defined(UIEFFECT_OVERLAY) || defined(UIEFFECT_OVERLAY_ANIMATION) || defined(UIEFFECT_INNER_BEVEL)
interpolated vec2 overlayUv;    // 0 for layers that other effects add below the graphic, such as shadows: they stay plain
#endif
#ifdef UIEFFECT_INNER_BEVEL
interpolated vec4 directions;    // two sides of the quad in texture space: right and up for letters, up and left for images
#endif
#if defined(UIEFFECT_BLUR) || defined(UIEFFECT_INNER_BEVEL)
#define LOOKS_AROUND
interpolated vec4 bounds;    // the image's area in the texture: left, bottom, right, top
#endif

#ifdef VERTEX
void main() {
    uv = vertexUv0.xy;
    tint = vertexColor;
#if defined(UIEFFECT_OVERLAY) || defined(UIEFFECT_OVERLAY_ANIMATION) || defined(UIEFFECT_INNER_BEVEL)
    overlayUv = vertexUv1.xy;
#endif
#ifdef UIEFFECT_INNER_BEVEL
    directions = vertexTangent;
#endif
#ifdef LOOKS_AROUND
    bounds = vec4(vertexUv2.xy, vertexUv3.xy);
#endif
    gl_Position = LocalToClip(vertexPosition);
}
#else
uniform sampler2D _MainTex;
uniform bool _HasCoverageOnly;    // for a font's texture, which has one channel; the colour comes from the text
uniform int _AlphaClip;

vec4 ColorAt(vec2 place) {
    vec4 color = texture(_MainTex, place);
    return _HasCoverageOnly ? vec4(1.0, 1.0, 1.0, color.r) : color;
}

#ifdef LOOKS_AROUND
/// 1 inside the image's area of the texture, 0 outside.
float IsInside(vec2 place) { return all(greaterThan(place, bounds.xy)) && all(lessThan(place, bounds.zw)) ? 1.0 : 0.0; }
#endif

#ifdef UIEFFECT_BLUR
uniform float _BlurDistance;

/// The blurred image. Outside of its area the edge pixels are repeated; outside of a letter it is transparent.
vec4 PictureAt(vec2 place) {
    vec2 pixel = 1.0 / vec2(textureSize(_MainTex, 0));
    vec2 low = bounds.xy + 0.5 * pixel, high = max(bounds.zw - 0.5 * pixel, low);
    // Samples on a spiral that cover the disc evenly, so that no pattern is visible. Distant ones have less weight.
    int count = int(min(8.0 + 4.0 * _BlurDistance, 48.0));
    const mat2 turn = mat2(-0.737369, 0.675490, -0.675490, -0.737369);    // a rotation by the golden angle
    vec2 direction = vec2(_BlurDistance, 0.0);
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int i = 0; i < count; ++i) {
        float part = (float(i) + 0.5) / float(count);
        vec2 point = place + direction * sqrt(part) * pixel;
        direction = turn * direction;
        float weight = exp(-2.0 * part);
        vec4 color = ColorAt(clamp(point, low, high));
        if (_HasCoverageOnly) color.a *= IsInside(point);
        sum += vec4(color.rgb * color.a, color.a) * weight;
        weights += weight;
    }
    return vec4(sum.rgb / max(sum.a, 1e-4), sum.a / weights);
}
#else
vec4 PictureAt(vec2 place) { return ColorAt(place); }
#endif

vec3 Combine(vec3 below, vec3 above, float amount, int mode) {
    if (mode == 1) return below + above * amount;
    if (mode == 2) return 1.0 - (1.0 - below) * (1.0 - above * amount);
    return mix(below, above, amount);
}

#if defined(UIEFFECT_OVERLAY) || defined(UIEFFECT_OVERLAY_ANIMATION)
uniform sampler2D _OverlayTex;
uniform int _OverlayColorMode;
uniform float _OverlaySpeed;
#endif

#ifdef UIEFFECT_INNER_BEVEL
uniform vec4 _HighlightColor, _ShadowColor, _HighlightOffset;
uniform int _HighlightColorMode, _ShadowColorMode;

float CoverageAt(vec2 place) { return PictureAt(place).a * IsInside(place); }
#endif

#if defined(UIEFFECT_GRAYSCALE) || defined(UIEFFECT_GRAYSCALE_LERP)
uniform float _GrayLerp;    // how much of the colour remains
#endif

void main() {
    vec4 color = PictureAt(uv) * tint;
#if defined(UIEFFECT_OVERLAY) || defined(UIEFFECT_OVERLAY_ANIMATION) || defined(UIEFFECT_INNER_BEVEL)
    float isTop = overlayUv == vec2(0.0) ? 0.0 : 1.0;
#endif
#if defined(UIEFFECT_OVERLAY) || defined(UIEFFECT_OVERLAY_ANIMATION)
#ifdef UIEFFECT_OVERLAY_ANIMATION
    vec2 place = vec2(fract(overlayUv.x - fract(_Time.y * _OverlaySpeed)), overlayUv.y);
#else
    vec2 place = overlayUv;
#endif
    // "place" jumps where the moving texture repeats. With automatic derivatives the smallest mip level would appear there as a
    // line.
    vec4 overlay = textureGrad(_OverlayTex, place, dFdx(overlayUv), dFdy(overlayUv));
    color.rgb = Combine(color.rgb, overlay.rgb, overlay.a * isTop, _OverlayColorMode);
#endif
#ifdef UIEFFECT_INNER_BEVEL
    // A pixel is on an edge if its neighbour towards the light, or away from it, is not covered.
    bool isLetter = abs(directions.x) > abs(directions.y);
    vec2 rightward = isLetter ? directions.xy : -directions.zw, upward = isLetter ? directions.zw : directions.xy;
    vec2 offset = _HighlightOffset.xy * 500.0;    // back to pixels, as it was set
    vec2 toLight = (upward * offset.y - rightward * offset.x) / vec2(textureSize(_MainTex, 0));
    color.rgb = Combine(color.rgb, _ShadowColor.rgb, _ShadowColor.a * (1.0 - CoverageAt(uv - toLight)) * isTop, _ShadowColorMode);
    color.rgb = Combine(color.rgb, _HighlightColor.rgb, _HighlightColor.a * (1.0 - CoverageAt(uv + toLight)) * isTop, _HighlightColorMode);
#endif
#ifdef UIEFFECT_GRAYSCALE
    color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));
#elif defined(UIEFFECT_GRAYSCALE_LERP)
    color.rgb = mix(vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114))), color.rgb, _GrayLerp);
#endif
    fragmentColor = color;
    // A mask covers only the visible parts of its image.
    if (_AlphaClip != 0 && fragmentColor.a < 0.002) discard;
}
#endif
