/*
 * Writes trace lines to a file, a string or both, indented by two spaces for each level. `isOn`
 * follows from the two outputs, so callers can skip building a line that nobody gets.
 */
#include "engine/graphics/drawing/RenderTrace.h"

#include <cstdio>
#include <memory>

namespace engine {
namespace {

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
std::unique_ptr<std::FILE, CloseFile> traceFile;
std::string* traceText = nullptr;

}    // namespace

bool RenderTrace::isOn = false;
int RenderTrace::depth = 0;

bool RenderTrace::OpenFile(const Path& file) {
    traceFile.reset(std::fopen(file.c_str(), "w"));
    // If the file can't be opened, the trace stays on only if a string is set.
    isOn = traceFile || traceText;
    return traceFile != nullptr;
}

void RenderTrace::WriteTo(std::string* text) {
    traceText = text;
    isOn = traceFile || traceText;
}

void RenderTrace::Close() {
    traceFile.reset();
    traceText = nullptr;
    isOn = false;
}

void RenderTrace::Write(std::string_view line) {
    const std::string indent(static_cast<std::size_t>(depth) * 2, ' ');
    // A string view need not end with a zero, so its length is passed along.
    if (traceFile) std::fprintf(traceFile.get(), "%s%.*s\n", indent.c_str(), static_cast<int>(line.size()), line.data());
    if (traceText) traceText->append(indent).append(line).append("\n");
}

}    // namespace engine
