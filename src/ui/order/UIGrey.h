#pragma once

#include "core/Client.h"
#include "engine/graphics/shading/Material.h"
#include "engine/object/Component.h"

namespace client {

/// Draws a part of the UI with a grey material, until that is taken back. Effects keep their colours.
///     panel:GetComponent("UIGrey"):SetIsGrey(true, greyMaterial)
class GreySwitch : public Component {
public:
    static void Describe();

    bool GetIsGrey() const { return isGrey; }
    /// Turning grey without a material does nothing.
    void SetIsGrey(bool newIsGrey, const Ref<Material>& greyMaterial);

protected:
    /// No material: as it was before.
    virtual void Show(const Ref<Material>& greyMaterial) = 0;

private:
    bool isGrey = false;
};

/// All pictures and texts at and below its object.
class UIGrey final : public GreySwitch {
public:
    static void Describe();

private:
    void Show(const Ref<Material>& greyMaterial) override;
};

/// The pictures of a button, and a dark grey for its first text.
class UIButtonGrey final : public GreySwitch {
public:
    static void Describe();

private:
    void Show(const Ref<Material>& greyMaterial) override;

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
