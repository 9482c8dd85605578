#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

/// Something that a `RectMask2D` above it cuts.
class Clippable {
public:
    virtual ~Clippable() = default;
    virtual SceneObject& GetClippedObject() = 0;
    /// A mask above came or went: it registers with the one that counts now.
    virtual void RecalculateClipping() = 0;
    /// In the space of the topmost canvas. Not valid: nothing is cut.
    virtual void SetClipRect(const Rectangle& rect, bool isValid) = 0;
};

/// Shows what is below it only inside its rectangle. Unlike `Mask` it costs no extra draws, and what lies wholly
/// outside is not even built. Canvases with an order of their own are not cut.
class RectMask2D final : public UIBehaviour, public RaycastFilter {
public:
    static void Describe();

    void Register(Clippable& clippable);
    void Unregister(Clippable& clippable);

    /// The mask that cuts an object; null when there is none.
    static RectMask2D* Find(const SceneObject& object);
    /// Tells all masks that changed, or have newcomers, to say so.
    static void UpdateAll();

    bool AcceptsRay(Vector2 screenPoint, Camera* camera) override;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Update();
    void TellBelow();

    std::vector<Clippable*> clippables;
    std::vector<Clippable*> newcomers;
    // When they were told last.
    Rectangle lastRect;
    Matrix4 lastPlace{1.0f};    // of the topmost canvas
    Vector2 lastPixels{0.0f};
    bool wasValid = false;
};

}    // namespace engine
