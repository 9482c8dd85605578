#pragma once

#include "engine/graphics/components/Renderer.h"
#include "engine/text/TextGenerator.h"

namespace engine {

enum class TextAlignment { Left, Center, Right };

/// A text that stands in the world, readable for those who look along its z axis. It hangs below its object: the alignment says
/// whether its lines begin, have their middle or end there.
///     auto& sign = *object.AddComponent<TextMesh>();
///     sign.text = "渡口";
///     sign.characterSize = 0.2f;
/// It is as bright by night as by day, and hidden by what stands in front of it.
class TextMesh final : public Renderer {
public:
    static void Describe();

    std::string text;    // may have tags, see `RichText`
    Ref<Font> font;      // none: that of all texts
    int fontSize = 0;    // 0: that of new texts on screens
    /// With 1, a letter of the font size 10 is a metre high.
    float characterSize = 1;
    Color color = white;
    TextAlignment alignment = TextAlignment::Left;

    void OnEnabled() override;
    void OnDisabled() override;

    /// Makes the meshes of those that have changed, or whose letters have moved within the texture of their font. Comes before
    /// anything is drawn, as it may move the letters of other texts.
    static void UpdateAll();

protected:
    Mesh* GetDrawnMesh() override { return mesh && !mesh->indices.empty() ? mesh.Get() : nullptr; }

private:
    void UpdateMesh();
    void UseFont(const Font& shown);

    TextGenerator generator;
    Ref<Mesh> mesh;
    // What it was made from.
    std::string drawnText;
    TextGenerationSettings drawnSettings;
    float drawnSize = 0;
    unsigned drawnVersion = 0;     // of the font
    Ref<Material> fontMaterial;    // that it has taken by itself
};

}    // namespace engine
