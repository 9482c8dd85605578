#pragma once

#include "engine/base/Color.h"
#include "scene/parts/PartsTest.h"

namespace client {

/// The same, and a small main camera that looks along z from the origin through the pipeline of the game.
class PartsPictureTest : public PartsTest {
protected:
    static constexpr int size = 32;

    PartsPictureTest();
    ~PartsPictureTest() override;

    /// A picture of two colours side by side, alone in its bundle; its number.
    int AddPicture(const std::string& bundle, Color32 left, Color32 right);
    int AddPicture(const std::string& bundle, Color32 color) { return AddPicture(bundle, color, color); }
    std::int16_t ColorOf(Vector4 color);    // the number of a colour
    static Ref<Shader> ReadShader(const std::string& path);

    /// Of a new picture, from the bottom left.
    static Color32 PixelAt(int x, int y);
};

}    // namespace client
