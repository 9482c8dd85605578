#pragma once

#include "engine/ui/UIFixture.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Text.h"
#include "ui/effects/DescribeEffects.h"

namespace client {

/// Texts and pictures with effects, on a canvas of 400 x 300 pixels.
class EffectFixture : public UIFixture {
protected:
    explicit EffectFixture(bool isSilent = true) : UIFixture(isSilent) {
        DescribeEffects();
        shaders.push_back(Shader::Create(ReadFile(Path(SOURCE_DIR) / "shaders/UIEffect.shader").value()));
    }

    Text& AddText(const Rectangle& place, const std::string& words, int fontSize = 20) {
        Text& text = *Add("text", place).AddComponent<Text>();
        text.SetText(words);
        text.SetFontSize(fontSize);
        return text;
    }
    /// The vertices that are drawn: six for each picture and letter.
    static std::vector<UIVertex> CornersOf(Component& component) {
        UI::Update();
        std::vector<UIVertex> corners;
        component.owner.GetComponent<Graphic>()->GetRenderer().mesh->GetTriangles(corners);
        return corners;
    }
};

/// Also draws the graphics, and reads the pixels.
class DrawnEffectFixture : public EffectFixture {
protected:
    DrawnEffectFixture() : EffectFixture(false) {}

    template <class ColorAt>
    static Ref<Texture> Draw(int width, int height, ColorAt colorAt) {
        Ref<Texture> texture = Texture::Create(width, height);
        texture->wrap = TextureWrap::Clamp;
        std::vector<Color32> pixels;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) pixels.push_back(colorAt(x, y));
        texture->SetPixels(pixels);
        return texture;
    }
    /// Shows a texture at (100, 100), with one pixel of the screen for each of its own.
    Image& Show(const Ref<Texture>& texture) {
        const Vector2 size(texture->GetWidth(), texture->GetHeight());
        Image& image = AddImage(Add("picture", {100, 100, size.x, size.y}));
        image.SetSprite(Sprite::Create(texture));
        return image;
    }

    void Render() {
        // There is no camera that would clear the screen.
        if (!canvas->owner.Find("ground")) AddImage(Add("ground", {0, 0, 400, 300}), black).owner.SetSiblingIndex(0);
        RunFrame();
        Graphics::Render();
        pixels = Screen::ReadPixels();
    }
    Color32 At(int x, int y) const { return pixels[y * 400 + x]; }

    std::vector<Color32> pixels;
};

}    // namespace client
