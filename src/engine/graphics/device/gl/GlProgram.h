#pragma once

#include "engine/graphics/device/Device.h"
#include "engine/graphics/device/gl/Gl.h"

namespace engine {

class GlDevice;

class GlProgram final : public GpuProgram {
public:
    /// Takes a linked program and finds its inputs. All numbers start at zero.
    GlProgram(GlDevice& device, GLuint name, std::string code);
    ~GlProgram() override;
    GLuint GetName() const { return name; }

    /// 0 if the code does not compile or link; `failure` then has the compiler's message.
    static GLuint Link(const ProgramSource& source, std::string& failure);

private:
    GlDevice& device;
    GLuint name;
    std::string code;
};

}    // namespace engine
