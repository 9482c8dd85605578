/*
 * Adapts a canvas, an element or a picture to the shape of the space around it. The canvas adapter
 * runs at the start and chooses which side the scaler matches. The other two repeat their work
 * each frame and share `Cover`, which picks one scale for both axes so that the proportions stay.
 */
#include "ui/layout/ResolutionAdapter.h"

#include "engine/graphics/Screen.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "engine/ui/canvas/Canvas.h"

namespace client {
namespace {

// The greater ratio wins, so one side fits and the other may stick out. An element of 100 by 50 in
// a frame of 200 by 200 has ratios 2 and 4, and becomes 400 by 200. Without `mayShrink` the scale
// is at least 1.
void Cover(RectTransform& rect, const RectTransform& frame, bool mayShrink) {
    const Vector2 size = rect.GetSize(), wanted = frame.GetSize();
    // A side of 0 gives no usable ratio; the scale stays as it was.
    if (size.x == 0 || size.y == 0 || wanted.x == 0 || wanted.y == 0) return;
    Vector2 ratio = wanted / size;
    if (!mayShrink) ratio = glm::max(ratio, Vector2(1));
    const float scale = std::max(ratio.x, ratio.y);
    if (Vector2(rect.GetLocalScale()) != Vector2(scale)) rect.SetLocalScale(Vector3(scale));
}

}    // namespace

void ResolutionAdapter::Describe() { Description<ResolutionAdapter>("ResolutionAdapter").Base<Component>(); }

void ResolutionAdapter::AdaptResolution() {
    const auto* canvas = owner.GetComponent<Canvas>();
    if (!canvas || !canvas->IsRoot()) return;
    if (!scaler) scaler = owner.GetComponent<CanvasScaler>();
    if (!scaler) return;
    const float aspect = static_cast<float>(Screen::GetWidth()) / static_cast<float>(Screen::GetHeight());
    _isLandScape = aspect > 1;
    // 1 matches the height, 0 the width. For a reference of 1920 by 1080, a screen of 2400 by 1080
    // gives 1 and one of 1024 by 768 gives 0.
    scaler->matchWidthOrHeight = aspect > scaler->referenceResolution.x / scaler->referenceResolution.y ? 1 : 0;
}

void ResolutionAdapterFixHeight::Describe() {
    Description<ResolutionAdapterFixHeight>("ResolutionAdapterFixHeight")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Stored("is_limit_scale", &ResolutionAdapterFixHeight::is_limit_scale);
}

void ResolutionAdapterFixHeight::AdaptResolution() {
    RectTransform& rect = *GetRectTransform();
    if (const RectTransform* parent = rect.GetParentRect()) Cover(rect, *parent, is_limit_scale);
}

void ResolutionImageAdapter::Describe() {
    Description<ResolutionImageAdapter>("ResolutionImageAdapter")
        .Base<UIBehaviour>()
        .Needs<RectTransform>()
        .Stored("rawimage", &ResolutionImageAdapter::rawimage)
        .Stored("is_limit_scale", &ResolutionImageAdapter::is_limit_scale);
}

void ResolutionImageAdapter::OnStart() {
    RectTransform& frame = *GetRectTransform();
    // With the pivots of frame and picture in the middle, scaling grows the picture evenly to all
    // sides.
    frame.SetPivot({0.5f, 0.5f});
    frame.SetAnchors({0, 0}, {1, 1});
    frame.SetOffsets({0, 0}, {0, 0});
    if (rawimage) {
        RectTransform& rect = *rawimage->GetRectTransform();
        rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        rect.SetPivot({0.5f, 0.5f});
        rect.SetAnchoredPosition({0, 0});
    }
    AdaptResolution();
}

void ResolutionImageAdapter::AdaptResolution() {
    if (!rawimage) return;
    // Must come before `Cover`, which derives the scale from the size. Repeating it also picks up
    // a texture that arrived or changed later.
    if (rawimage->GetTexture()) rawimage->SetNativeSize();
    Cover(*rawimage->GetRectTransform(), *GetRectTransform(), is_limit_scale);
}

}    // namespace client
