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
    /// As it is drawn: six corners for each picture and letter.
    static std::vector<UIVertex> CornersOf(Component& component) {
        UI::Update();
        std::vector<UIVertex> corners;
        component.owner.GetComponent<Graphic>()->GetRenderer().mesh->GetTriangles(corners);
        return corners;
    }
};

}    // namespace client
