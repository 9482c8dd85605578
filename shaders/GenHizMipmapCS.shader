{
    "name": "Pipeline/GenHizMipmapCS",
    "passes": [{"name": "GenHizMipmap0", "compute": true}, {"name": "GenHizMipmap", "compute": true}]
}
---
// The depth pyramid: each texel holds the farthest depth of its part of the picture.
layout(local_size_x = 32, local_size_y = 16) in;
layout(r32f, binding = 0) writeonly uniform image2D _DestTex;

#ifdef PASS_GenHizMipmap0
uniform sampler2D _DepthMap;
uniform vec4 _HizMipmapParams;    // 1 / width, 1 / height, width, height

void main() {
    // All texels of the depth map that this texel covers, completely or partly.
    ivec2 place = ivec2(gl_GlobalInvocationID.xy), size = ivec2(_HizMipmapParams.zw), depthSize = textureSize(_DepthMap, 0);
    ivec2 start = place * depthSize / size, end = ((place + 1) * depthSize + size - 1) / size;
    float farthest = 0.0;
    for (int y = start.y; y < end.y; ++y)
        for (int x = start.x; x < end.x; ++x) farthest = max(farthest, texelFetch(_DepthMap, ivec2(x, y), 0).r);
    imageStore(_DestTex, place, vec4(farthest));
}
#else
layout(r32f, binding = 1) readonly uniform image2D _SourceTex;

void main() {
    ivec2 place = ivec2(gl_GlobalInvocationID.xy), corner = place * 2;
    float farthest = max(max(imageLoad(_SourceTex, corner).r, imageLoad(_SourceTex, corner + ivec2(1, 0)).r),
                         max(imageLoad(_SourceTex, corner + ivec2(0, 1)).r, imageLoad(_SourceTex, corner + ivec2(1, 1)).r));
    imageStore(_DestTex, place, vec4(farthest));
}
#endif
