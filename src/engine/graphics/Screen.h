#pragma once

#include "engine/base/Files.h"
#include "engine/graphics/resources/RenderTexture.h"

namespace engine {

/// "The screen" is a texture of ours that is copied to the window at the end of the frame. So it can be read while
/// the frame is drawn, saved as a picture, and is the same with and without a display.
class Screen {
public:
    static int GetWidth();
    static int GetHeight();
    static void Resize(int width, int height);
    static const Ref<RenderTexture>& GetTexture();
    static void Free();    // until it is needed again

    /// From the bottom up; waits for the GPU.
    static std::vector<Color32> ReadPixels();
    /// As PNG; false when the file can't be written.
    static bool SavePicture(const Path& file);
};

}    // namespace engine
