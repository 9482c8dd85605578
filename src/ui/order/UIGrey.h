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
    /// Null restores the original look.
    virtual void Show(const Ref<Material>& greyMaterial) = 0;

private:
    bool isGrey = false;
};

/// Greys all images and texts at and below its object.
class UIGrey final : public GreySwitch {
public:
    static void Describe();

private:
    void Show(const Ref<Material>& greyMaterial) override;
};

/// Greys the images of a button, and colours its first text dark grey.
class UIButtonGrey final : public GreySwitch {
public:
    static void Describe();

private:
    void Show(const Ref<Material>& greyMaterial) override;

    Color oriTextColor;
};

/// Shows a part of a round cover, such as the one over a skill that is not ready, by passing the part to its material.
///     cover:GetComponent("V9Grey"):SetPercent(0.25, material)
class V9Grey final : public Component {
public:
    static void Describe();

    /// Draws all graphics at and below its object with the material.
    void SetPercent(float percent, const Ref<Material>& mt);
};

/// Marks objects whose positions are meant to stay on whole units. It has no effect.
class UIReAdjustLocalPosToInt final : public Component {
public:
    static void Describe();
};

}    // namespace client
