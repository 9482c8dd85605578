#include "ui/DescribeUIFramework.h"

#include "ui/binding/DescribeBinding.h"
#include "ui/buttons/DescribeButtons.h"
#include "ui/controls/DescribeControls.h"
#include "ui/effects/DescribeEffects.h"
#include "ui/emoji/EmojiText.h"
#include "ui/emoji/EmojiTextShadow.h"
#include "ui/extensions/ControlExtensions.h"
#include "ui/graphics/CircleImage.h"
#include "ui/graphics/UIBlock.h"
#include "ui/layout/FlowLayoutGroup2.h"
#include "ui/layout/RadialLayoutGroup.h"
#include "ui/layout/ResolutionAdapter.h"
#include "ui/layout/SafeAreaAdpater.h"
#include "ui/lists/DescribeLists.h"
#include "ui/order/ObjectNameMgr.h"
#include "ui/order/OverrideOrderGroupMgr.h"
#include "ui/order/UI3DModel.h"
#include "ui/order/UI3DShadow.h"
#include "ui/order/UIEffect.h"
#include "ui/order/UIGrey.h"
#include "ui/order/UIOverrideOrder.h"
#include "ui/toggles/DescribeToggles.h"
#include "ui/widgets/GuideMask.h"
#include "ui/widgets/MeshSprite.h"
#include "ui/widgets/NodeTemplateList.h"
#include "ui/widgets/UIAttachName.h"
#include "ui/widgets/UIDrag.h"
#include "ui/widgets/UIFollowDistance.h"
#include "ui/widgets/UIFollowTarget.h"
#include "ui/widgets/UIJoystick.h"
#include "ui/widgets/UIMouseClick.h"
#include "ui/widgets/UISpriteSwitch.h"
#include "ui/widgets/UITemplateLoader.h"
#include "ui/widgets/UITemplatePanel.h"

namespace client {

void DescribeUIFramework() {
    DescribeBinding();
    DescribeButtons();
    DescribeControls();
    DescribeEffects();
    DescribeControlExtensions();
    DescribeLists();
    DescribeToggles();

    CircleImage::Describe();
    CircleRawImage::Describe();
    ClearMaskGraphic::Describe();
    EmojiText::Describe();
    EmojiTextShadow::Describe();
    FlowLayoutGroup2::Describe();
    GuideMask::Describe();
    MeshSprite::Describe();
    NodeTemplateList::Describe();
    ObjectNameMgr::Describe();
    OverrideOrderGroupMgr::Describe();
    RadialLayoutGroup::Describe();
    ResolutionAdapter::Describe();
    ResolutionAdapterFixHeight::Describe();
    ResolutionImageAdapter::Describe();
    SafeAreaAdpater::Describe();
    UIAttachName::Describe();
    UI3DModel::Describe();
    UI3DShadow::Describe();
    UIBlock::Describe();
    UIBlockPolygon::Describe();
    UIBundleDependChecker::Describe();
    GreySwitch::Describe();
    UIButtonGrey::Describe();
    UIGrey::Describe();
    UIEffect::Describe();
    UIOverrideOrder::Describe();
    UIReAdjustLocalPosToInt::Describe();
    UIDrag::Describe();
    UIFollowDistance::Describe();
    UIFollowTarget::Describe();
    UIJoystick::Describe();
    UIMouseClick::Describe();
    UISpriteSwitch::Describe();
    UITemplateLoader::Describe();
    UITemplateLoaderSync::Describe();
    UITemplatePanel::Describe();
    V9Grey::Describe();
}

}    // namespace client
