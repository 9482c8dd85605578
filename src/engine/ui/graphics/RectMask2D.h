#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace engine {

/// Something that a `RectMask2D` above it clips.
class Clippable {
public:
    virtual ~Clippable() = default;
    virtual SceneObject& GetClippedObject() = 0;
    /// The masks above have changed: register with the nearest one.
    virtual void RecalculateClipping() = 0;
    /// In the space of the topmost canvas. If `isValid` is false, nothing is clipped.
    virtual void SetClipRect(const Rectangle& rect, bool isValid) = 0;
};

/// Shows what is below it only inside its rectangle. Unlike `Mask` it costs no extra draw calls, and graphics outside of it are
/// not even built. Canvases with a sorting order of their own are only clipped if they ask for it.
class RectMask2D final : public UIBehaviour, public RaycastFilter {
public:
    static void Describe();

    void Register(Clippable& clippable);
    void Unregister(Clippable& clippable);

    /// The mask that clips an object; null if there is none.
    static RectMask2D* Find(const SceneObject& object);
    /// Makes all masks report their rectangle if it has changed, or if there are new listeners.
    static void UpdateAll();

    bool AcceptsRay(Vector2 screenPoint, Camera* camera) override;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Update();
    void TellBelow();

    std::vector<Clippable*> clippables;
    std::vector<Clippable*> newcomers;
    // The values that were last reported.
    Rectangle lastRect;
    Matrix4 lastPlace{1.0f};    // of the topmost canvas
    Vector2 lastPixels{0.0f};
    bool wasValid = false;
};

}    // namespace engine
