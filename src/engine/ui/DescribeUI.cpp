/*
 * Runs the descriptions of the UI classes one after the other. `DescribeUI` mostly calls static
 * `Describe` functions, which attach names to types and their members, as
 * `RectTransform::Describe` does. It keeps no state and checks no conditions, so a class is
 * covered by it only if it has a line here. The groups lead from events and basic classes through
 * graphics, layout and input to the controls.
 */
#include "engine/object/DescribeEvent.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/UI.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ListScroller.h"
#include "engine/ui/controls/ScrollLists.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/ToggleGroup.h"
#include "engine/ui/events/BaseRaycaster.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/events/InputModule.h"
#include "engine/ui/graphics/BaseMeshEffect.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RawImage.h"
#include "engine/ui/graphics/SkeletonGraphic.h"
#include "engine/ui/graphics/SpriteRenderer.h"
#include "engine/ui/graphics/SrpGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/graphics/TextMesh.h"
#include "engine/ui/layout/AspectRatioFitter.h"
#include "engine/ui/layout/ContentSizeFitter.h"
#include "engine/ui/layout/GridLayoutGroup.h"
#include "engine/ui/layout/HorizontalOrVerticalLayoutGroup.h"
#include "engine/ui/layout/LayoutElement.h"

namespace engine {

void DescribeUI() {
    // The argument types are template parameters, so each signature is described separately under
    // its own name. An event with other arguments is not covered by these six lines.
    DescribeEvent<>("Event");
    DescribeEvent<bool>("Event_bool");
    DescribeEvent<int>("Event_int");
    DescribeEvent<float>("Event_float");
    DescribeEvent<const Vector2&>("Event_Vector2");
    DescribeEvent<const std::string&>("Event_string");

    // Stands ahead of the components because it is a base class: the description of `EventTrigger`
    // below refers to it.
    UIBehaviour::Describe();
    UIData::Describe();
    // Also describes the enums for axes and edges, which appear as `RectTransform.Axis` and
    // `RectTransform.Edge`.
    RectTransform::Describe();
    DescribeRectUtility();
    Canvas::Describe();
    CanvasGroup::Describe();
    CanvasScaler::Describe();

    Graphic::Describe();
    SrpGraphic::Describe();
    MaskableGraphic::Describe();
    Sprite::Describe();
    SpriteAtlas::Describe();
    SpriteRenderer::Describe();
    Image::Describe();
    RawImage::Describe();
    skeletal::SkeletonGraphic::Describe();
    Font::Describe();
    Text::Describe();
    TextMesh::Describe();
    BaseMeshEffect::Describe();
    Shadow::Describe();
    Outline::Describe();
    Mask::Describe();
    RectMask2D::Describe();

    LayoutRebuilder::Describe();
    LayoutElement::Describe();
    LayoutGroup::Describe();
    // The shared horizontal or vertical group comes before the two specific ones; keep general
    // classes first when adding to a group.
    HorizontalOrVerticalLayoutGroup::Describe();
    HorizontalLayoutGroup::Describe();
    VerticalLayoutGroup::Describe();
    GridLayoutGroup::Describe();
    ContentSizeFitter::Describe();
    AspectRatioFitter::Describe();

    RaycastResult::Describe();
    AbstractEventData::Describe();
    BaseEventData::Describe();
    AxisEventData::Describe();
    PointerEventData::Describe();
    BaseRaycaster::Describe();
    GraphicRaycaster::Describe();
    InputSource::Describe();
    InputModule::Describe();
    EventSystem::Describe();
    // Described in place, with just a name and a base class and no members of its own.
    Description<EventTrigger>("EventTrigger").Base<UIBehaviour>();

    Selectable::Describe();
    Button::Describe();
    Toggle::Describe();
    ToggleGroup::Describe();
    Slider::Describe();
    InputField::Describe();
    Dropdown::Describe();
    ScrollView::Describe();
    ListCellView::Describe();
    ListScroller::Describe();
    scrolling::Describe();
}

}    // namespace engine
