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
    /// What skies are made of: the base material of all maps, and the mesh "dome", alone in its bundle.
    static constexpr const char* skyShader = R"({"name": "Dome", "cull": "Off", "depthWrite": false}
---
#ifdef VERTEX
void main() { gl_Position = WorldToClip(vertexPosition + _WorldSpaceCameraPos.xyz).xyww; }    // behind everything
#else
uniform sampler2D _MainTex;
void main() { fragmentColor = texture(_MainTex, vec2(0.5)); }
#endif
)";
    void LoadSkyMaterial();
    void PublishDome() { Publish("dome", {{"dome", "Mesh", {{"geometry", {{"block", 0}}}}, {Mesh::Sphere()->Encode()}}}); }

    /// Of a new picture, from the bottom left.
    static Color32 PixelAt(int x, int y);
};

}    // namespace client
