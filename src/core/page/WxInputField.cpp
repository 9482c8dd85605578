#include "core/page/WxInputField.h"

#include "core/host/WebGLChannelAgent.h"
#include "engine/object/Describe.h"

namespace client {

void PageTextInput::Describe() { Description<PageTextInput>("PageTextInput").Base<Component>(); }
void WxInputField::Describe() { Description<WxInputField>("WxInputField").Base<Component>(); }

void WxInputField::OnCreated() {
    if (WebGLChannelAgent::IsWeb()) owner.GetOrAddComponent<PageTextInput>();
}

void WxInputField::OnEnabled() { input = owner.GetComponent<InputField>(); }

}    // namespace client
