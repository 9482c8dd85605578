{
    "name": "Pipeline/CopyDepth",
    "passes": [{"name": "CopyDepth", "compute": true}]
}
---
layout(local_size_x = 16, local_size_y = 8) in;
layout(r32f, binding = 0) writeonly uniform image2D _DestTex;
uniform sampler2D _SourceTex;

void main() {
    // Covers the whole texture with any number of work groups.
    ivec2 size = imageSize(_DestTex), step = ivec2(gl_NumWorkGroups.xy * gl_WorkGroupSize.xy);
    for (int y = int(gl_GlobalInvocationID.y); y < size.y; y += step.y)
        for (int x = int(gl_GlobalInvocationID.x); x < size.x; x += step.x)
            imageStore(_DestTex, ivec2(x, y), vec4(texelFetch(_SourceTex, ivec2(x, y), 0).r));
}
