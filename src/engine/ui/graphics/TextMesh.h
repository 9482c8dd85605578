#pragma once

#include "engine/graphics/components/Renderer.h"
#include "engine/text/TextGenerator.h"

namespace engine {

enum class TextAlignment { Left, Center, Right };

/// A text in the world, readable along its z axis. It is drawn below the position of its object; the alignment says whether its
/// lines begin, are centred or end there.
///     auto& sign = *object.AddComponent<TextMesh>();
///     sign.text = "渡口";
///     sign.characterSize = 0.2f;
/// Its brightness doesn't depend on the light, and objects in front of it hide it.
class TextMesh final : public Renderer {
public:
    static void Describe();

    std::string text;    // may have tags, see `RichText`
    Ref<Font> font;      // null: the default font
    int fontSize = 0;    // 0: the default size
    /// With 1, a letter of the font size 10 is a metre high.
    float characterSize = 1;
    Color color = white;
    TextAlignment alignment = TextAlignment::Left;

    void OnEnabled() override;
    void OnDisabled() override;

    /// Rebuilds the meshes of texts that have changed, or whose letters have moved within the texture of their font. Call it
    /// before anything is drawn, because it may move the letters of other texts.
    static void UpdateAll();

protected:
    Mesh* GetDrawnMesh() override { return mesh && !mesh->indices.empty() ? mesh.Get() : nullptr; }

private:
    void UpdateMesh();
    void UseFont(const Font& shown);

    TextGenerator generator;
    Ref<Mesh> mesh;
    // The values that the mesh was created from.
    std::string drawnText;
    TextGenerationSettings drawnSettings;
    float drawnSize = 0;
    unsigned drawnVersion = 0;     // of the font
    Ref<Material> fontMaterial;    // the material set by `UseFont`
};

}    // namespace engine
