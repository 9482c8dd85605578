#pragma once

#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Colours a graphic from one colour to another: each letter or picture for itself, or all of it as one.
class UIGradient final : public UIMeshEffect {
public:
    enum class GradientModeEnum { GlobalFullRect, Local, GlobalTextArea };
    enum class GradientDirectionEnum { Vertical, Horizontal };    // from the top, from the left
    enum class ColorModeEnum { Override, Additive, Multiply };

    static void Describe();

    GradientModeEnum gradientMode = GradientModeEnum::Local;
    GradientDirectionEnum gradientDirection = GradientDirectionEnum::Vertical;
    ColorModeEnum colorMode = ColorModeEnum::Override;
    Color vertex1 = white, vertex2 = black;
    bool useGraphicAlpha = true;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;

private:
    void PaintWith(UIVertex& vertex, const Color& gradient) const;
};

}    // namespace client
