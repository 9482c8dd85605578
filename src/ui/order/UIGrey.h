#pragma once

#include "core/Client.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace client {

/// Draws all pictures and texts at and below its object with a grey material, until that is taken back. Effects keep their colours.
///     panel:GetComponent("UIGrey"):SetIsGrey(true, greyMaterial)
class UIGrey final : public Component {
public:
    static void Describe();

    bool GetIsGrey() const { return isGrey; }
    /// Turning grey without a material does nothing.
    void SetIsGrey(bool newIsGrey, const Ref<Material>& greyMaterial);

private:
    bool isGrey = false;
};

/// The same for a button: its pictures, and a dark grey for its first text.
class UIButtonGrey final : public Component {
public:
    static void Describe();

    bool GetIsGrey() const { return isGrey; }
    void SetIsGrey(bool newIsGrey, const Ref<Material>& greyMaterial);

private:
    bool isGrey = false;
    Color oriTextColor;
};

/// Shows a share of a round cover, as over a skill that is not ready: tells the material how far it goes around.
///     cover:GetComponent("V9Grey"):SetPercent(0.25, material)
class V9Grey final : public Component {
public:
    static void Describe();

    /// All graphics at and below its object are drawn with the material from then on.
    void SetPercent(float percent, const Ref<Material>& mt);
};

/// Marks objects that their makers keep on whole units. It does nothing.
class UIReAdjustLocalPosToInt final : public Component {
public:
    static void Describe();
};

}    // namespace client
