#pragma once

#include <string_view>

#include "engine/base/Files.h"
#include "engine/base/Format.h"

namespace engine {

/// A log of what was drawn: a line for each step, camera, command buffer, target, clear, blit, draw, dispatch, global and
/// keyword. It is the same with and without a GPU, so tests compare it instead of pixels.
///     if (RenderTrace::IsOn()) RenderTrace::Write("step CamerRender");
class RenderTrace {
public:
    static bool IsOn() { return isOn; }
    static bool OpenFile(const Path& file);
    /// Writes to a string instead; null ends that.
    static void WriteTo(std::string* text);
    static void Close();
    static void Write(std::string_view line);

    /// Indents the lines that are written while it exists.
    class Indent {
    public:
        Indent() { ++depth; }
        ~Indent() { --depth; }
        Indent(const Indent&) = delete;
    };

private:
    static bool isOn;
    static int depth;
};

}    // namespace engine
