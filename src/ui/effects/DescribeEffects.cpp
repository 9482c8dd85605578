#include "ui/effects/DescribeEffects.h"

#include "ui/effects/materials/UIBlur.h"
#include "ui/effects/materials/UIClipModifier.h"
#include "ui/effects/materials/UIGrayscale.h"
#include "ui/effects/materials/UIInnerBevel.h"
#include "ui/effects/materials/UIOverlayTexture.h"
#include "ui/effects/meshes/TextSpacing.h"
#include "ui/effects/meshes/UICurvedText.h"
#include "ui/effects/meshes/UICylinderText.h"
#include "ui/effects/meshes/UIDepthEffect.h"
#include "ui/effects/meshes/UIFlippable.h"
#include "ui/effects/meshes/UIGradient.h"
#include "ui/effects/meshes/UIImageMirror.h"
#include "ui/effects/meshes/UILetterSpacing.h"
#include "ui/effects/meshes/UIOuterBevel.h"
#include "ui/effects/meshes/UISkew.h"
#include "ui/effects/meshes/UITextExpand.h"
#include "ui/effects/meshes/VirticalText.h"

namespace client {

void DescribeEffects() {
    UIEffectMaterialKey::Describe();
    UIMaterialEffect::Describe();
    UIBlur::Describe();
    UIClipModifier::Describe();
    UIGrayscale::Describe();
    UIInnerBevel::Describe();
    UIOverlayTexture::Describe();

    UIMeshEffect::Describe();
    TextSpacing::Describe();
    UICurvedText::Describe();
    UICylinderText::Describe();
    UIDepthEffect::Describe();
    UIFlippable::Describe();
    UIGradient::Describe();
    UIImageMirror::Describe();
    UILetterSpacing::Describe();
    UIOuterBevel::Describe();
    UISkew::Describe();
    UITextExpand::Describe();
    VirticalText::Describe();
}

}    // namespace client
