#include "engine/object/DescribeEvent.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/AspectRatioFitter.h"
#include "engine/ui/BaseMeshEffect.h"
#include "engine/ui/BaseRaycaster.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/GridLayoutGroup.h"
#include "engine/ui/HorizontalOrVerticalLayoutGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/InputModule.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ListScroller.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectUtility.h"
#include "engine/ui/ScrollLists.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/ToggleGroup.h"
#include "engine/ui/UI.h"

namespace engine {

void DescribeUI() {
    DescribeEvent<>("Event");
    DescribeEvent<bool>("Event_bool");
    DescribeEvent<int>("Event_int");
    DescribeEvent<float>("Event_float");
    DescribeEvent<const Vector2&>("Event_Vector2");
    DescribeEvent<const std::string&>("Event_string");

    UIBehaviour::Describe();
    UIData::Describe();
    RectTransform::Describe();
    DescribeRectUtility();
    Canvas::Describe();
    CanvasGroup::Describe();
    CanvasScaler::Describe();

    Graphic::Describe();
    MaskableGraphic::Describe();
    Sprite::Describe();
    SpriteAtlas::Describe();
    Image::Describe();
    RawImage::Describe();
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
