/*
 * Registers the empty table class; reading of tables starts out switched off.
 */
#include "engine/ui/UIData.h"

#include "engine/object/Describe.h"

namespace engine {

bool UIData::isAssetBundle = false;

void UIData::Describe() { Description<UIData>("UIData").Base<Component>(); }

FontData UIData::GetFontData(int) { return {}; }

}    // namespace engine
