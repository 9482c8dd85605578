#pragma once

#include "engine/base/Color.h"
#include "scene/parts/PartsFixture.h"

namespace client {

/// Adds a small main camera to `PartsFixture`. It looks along z from the origin, and uses the game's render pipeline.
class PartsPictureFixture : public PartsFixture {
protected:
    static constexpr int size = 32;

    PartsPictureFixture();
    ~PartsPictureFixture() override;

    /// Publishes a picture of two colours side by side in its own bundle, and returns its number.
    int AddPicture(const std::string& bundle, Color32 left, Color32 right);
    int AddPicture(const std::string& bundle, Color32 color) { return AddPicture(bundle, color, color); }
    std::int16_t ColorOf(Vector4 color);    // returns the index of a colour
    static Ref<Shader> ReadShader(const std::string& path);
    /// The assets of skies: the base material shared by all maps, and the mesh "dome" in its own bundle.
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

    /// Draws a new picture and returns a pixel, counted from the bottom left.
    static Color32 PixelAt(int x, int y);
};

}    // namespace client
