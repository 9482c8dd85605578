#pragma once

#include "engine/base/Curve.h"
#include "ui/effects/meshes/UIMeshEffect.h"

namespace client {

/// Lays a text along a curve, by default an arch.
class UICurvedText final : public UIMeshEffect {
public:
    enum class CurveModeEnum { TextArea, FullRect };    // whether the curve spans the letters or the rectangle

    static void Describe();

    CurveModeEnum curveMode = CurveModeEnum::TextArea;
    Curve curve{{{.time = 0, .value = 0, .in = 0, .out = 2}, {.time = 1, .value = 0, .in = -2, .out = 0}}};
    float strength = 1;     // units that a letter rises where the curve is 1
    float frequency = 1;    // how much of the curve lies over the width
    float phase = 0;

protected:
    bool Modify(std::vector<UIVertex>& verts) override;
};

}    // namespace client
