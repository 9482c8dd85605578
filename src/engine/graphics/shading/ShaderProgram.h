#pragma once

#include <memory>

#include "engine/graphics/device/Device.h"
#include "engine/graphics/shading/PropertySheet.h"

namespace engine {

/// A linked program that remembers which values it has, so that only changes are sent to the GPU.
class ShaderProgram {
public:
    explicit ShaderProgram(std::unique_ptr<GpuProgram> gpu);

    GpuProgram& GetGpu() const { return *gpu; }

    // Call these only while the program is in use.
    /// Gives each input the value of the first sheet that has it. Sheets may be null.
    void Fill(std::span<const PropertySheet* const> sheets);
    void SetObjectMatrix(const Matrix4& matrix) {
        if (objectMatrix.location >= 0) Device::Get().SetNumbers(objectMatrix, &matrix[0].x, 16);
    }
    /// For a variant that draws skinned meshes: the row in `FrameBones` where the bones begin.
    void SetBones(int firstRow) {
        if (bones.location >= 0) Device::Get().SetBones(bones, firstRow);
    }

private:
    struct Input {
        ProgramInput input;
        std::uint64_t version = 0;    // of the value that was sent last
        ProgramInput mipBias;         // for textures
        float sentMipBias = 0;
    };
    void FillNumbers(Input& input, const PropertySheet* owner, const PropertySheet::Entry* entry);
    static void FillObject(Input& input, Object* object, int mip);

    std::unique_ptr<GpuProgram> gpu;
    std::vector<Input> inputs;
    ProgramInput objectMatrix, bones;    // different for each draw, so they are set without the sheets
};

}    // namespace engine
