#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "engine/graphics/device/RenderState.h"
#include "engine/graphics/shading/PropertySheet.h"
#include "engine/object/ValueType.h"

namespace engine {

class ShaderProgram;

/// How surfaces are drawn. A shader file is a JSON head, a line with "---", then GLSL for all passes:
///     {
///         "name": "Scene/Lit", "queue": 2000, "group": "MapPhong",
///         "properties": { "_MainTex": "white", "_Color": [1, 1, 1, 1], "_Cutoff": 0.5, "_Mode": {"int": 0} },
///         "passes": [ { "name": "Forward", "tag": "Forward", "cull": "_CullMode", "keywords": ["_SHADOWS_SOFT"] } ]
///     }
///     ---
///     interpolated vec2 uv;
///     #ifdef VERTEX
///     void main() { uv = vertexUv0.xy; gl_Position = LocalToClip(vertexPosition); }
///     #else
///     uniform sampler2D _MainTex;
///     void main() { fragmentColor = texture(_MainTex, uv); }
///     #endif
/// The code sees VERTEX, FRAGMENT or COMPUTE, PASS_ with the name of its pass, and each keyword that is on; all else that
/// the engine offers to it stands in ShaderPrelude.cpp. A pass may set these, and the head may set them for all passes:
///     "cull", "depthTest", "depthWrite", "colorMask", "blend", "blendOperation", "stencil", "depthBias", "keywords"
/// Their values are fixed or name a property of the material ("depthWrite": "_ZWrite"). "blend" is "Off", "Alpha", "Add",
/// "Multiply" or a list of 2 or 4 factors. A pass with "lod" is passed over while the greatest allowed one is lower, and
/// one with "compute": true is a kernel. One with "lit": true may call `LightAt`. Programs are made when they are first needed.
class Shader final : public Object {
public:
    static void Describe();

    Shader();
    ~Shader() override;

    /// From the text of a shader file; throws a `ContentError` when the head is wrong. Wrong GLSL shows at the first
    /// draw: one line in the log, and the objects are not drawn.
    static Ref<Shader> Create(std::string_view text);
    /// The latest living shader of that name, or null.
    static Shader* Find(std::string_view name);

    struct Pass {
        std::string name;    // that of its tag when the file names none
        PassTag tag;         // "DefaultUnlit" likewise
        RenderState state;
        std::vector<Keyword> keywords;    // at most 30, five of them for light
        int lod = 0;
        bool isCompute = false;
        bool isLit = false;
    };
    const std::vector<Pass>& GetPasses() const { return passes; }
    int FindPass(std::string_view passName) const;    // -1 when there is none; also for the kernels of compute shaders
    int FindPassByTag(PassTag tag) const;
    static void SetGreatestLod(int lod);
    int GetRenderQueue() const { return renderQueue; }
    const PropertySheet& GetDefaults() const { return defaults; }
    PropertySheet computeValues;    // what its kernels were given

    // A variant of a pass is a bit for each of its keywords, and this one for many copies at once.
    static constexpr std::uint32_t instancedBit = 1u << 31;
    static constexpr std::uint32_t skinnedBit = 1u << 30;    // and for meshes that bones bend
    std::uint32_t FindVariant(int pass, std::span<const Keyword> enabled) const;
    /// The variant, compiled and linked now if it is new; null when it can't be.
    ShaderProgram* GetProgram(int pass, std::uint32_t variant);

    /// The first draw with a new program takes up to a tenth of a second. In a frame that has made one and lasts this long
    /// already, things that are drawn in every frame wait for the next one.
    static inline double secondsForNewPrograms = std::numeric_limits<double>::infinity();
    bool MustWait(int pass, std::uint32_t variant) const;
    bool HasProgram(int pass, std::uint32_t variant) const;    // or has tried to make it
    /// Whether this frame or the last one has made some. Others may wait then, so who makes them ahead should pause.
    static bool HasJustMadeProgram();
    /// Says in the log which program held up this frame, when that was for more than a quarter of a second.
    static void LogSlowFrame();

    void OnLoaded() override;
    void OnDestroyed() override;

private:
    void Read(std::string_view text);

    struct Variant {
        int pass;
        std::uint32_t bits;
        std::unique_ptr<ShaderProgram> program;    // null when it can't be made
        int device;
    };
    std::unique_ptr<ShaderProgram> Compile(int pass, std::uint32_t variant);

    Bytes source;    // between reading and OnLoaded
    std::string code;
    std::vector<Pass> passes;
    std::vector<Variant> variants;
    PropertySheet defaults;
    int renderQueue = 2000;
    bool hasComplained = false;    // its other variants are wrong for the same reason
};

}    // namespace engine
