#pragma once

#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/gl/Gl.h"

namespace engine {

class GlDevice;

class GlProgram final : public GpuProgram {
public:
    /// Takes a linked program and finds out what it wants from outside. All its numbers begin as zero.
    GlProgram(GlDevice& device, GLuint name, std::string code);
    ~GlProgram() override;
    GLuint GetName() const { return name; }

    /// 0, with the compiler's words, when the code is wrong.
    static GLuint Link(const ProgramSource& source, std::string& failure);

private:
    GlDevice& device;
    GLuint name;
    std::string code;
};

}    // namespace engine
