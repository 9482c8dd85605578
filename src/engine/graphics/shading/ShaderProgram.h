#pragma once

#include <memory>

#include "engine/graphics/device/Device.h"
#include "engine/graphics/shading/PropertySheet.h"

namespace engine {

/// A linked program that remembers what was sent to it, so that only changes are sent again.
class ShaderProgram {
public:
    explicit ShaderProgram(std::unique_ptr<GpuProgram> gpu);

    GpuProgram& GetGpu() const { return *gpu; }

    // Both are for the program in use.
    /// Gives each input the value of the first sheet that has it. Sheets may be null.
    void Fill(std::span<const PropertySheet* const> sheets);
    void SetObjectMatrix(const Matrix4& matrix) {
        if (objectMatrix.location >= 0) Device::Get().SetNumbers(objectMatrix, &matrix[0].x, 16);
    }
    /// For a variant that draws skins: their place in `FrameBones`.
    void SetBones(int firstRow) {
        if (bones.location >= 0) Device::Get().SetBones(bones, firstRow);
    }

private:
    struct Input {
        ProgramInput input;
        std::uint64_t version = 0;    // of the value that it has
    };
    void FillNumbers(Input& input, const PropertySheet* owner, const PropertySheet::Entry* entry);
    void FillObject(const ProgramInput& input, Object* object, int mip);

    std::unique_ptr<GpuProgram> gpu;
    std::vector<Input> inputs;
    ProgramInput objectMatrix, bones;    // differ with each draw, so they take no way through the sheets
};

}    // namespace engine
