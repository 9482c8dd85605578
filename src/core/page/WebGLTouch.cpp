#include "core/page/WebGLTouch.h"

#include "core/host/WebGLChannelAgent.h"
#include "core/host/WebGLDevice.h"
#include "engine/base/ParseNumber.h"
#include "engine/base/Text.h"
#include "engine/object/Scene.h"
#include "engine/ui/events/EventSystem.h"

namespace client {
namespace {

int ReadWholeNumber(std::string_view field) {
    if (const std::optional<int> number = ParseNumber<int>(field)) return *number;
    throw std::invalid_argument("A list of touches holds \"" + std::string(field) + "\" in place of a whole number");
}

}    // namespace

void WebGLTouch::Initialize() {
    if (!IsUseWebGLTouch()) return;
    if (SceneObject* eventSystem = Scene::Find("GameRoot/EventSystem"))
        wXTouchInputOverride = eventSystem->GetOrAddComponent<WebGLTouchInputOverride>();
}

bool WebGLTouch::IsUseWebGLTouch() {
    return WebGLChannelAgent::IsWeixin() || WebGLDevice::IsMobileWeb() || WebGLChannelAgent::IsByteGame();
}

void WebGLTouch::OnWebTouchStart(std::string_view info) {
    Process(info, &WebGLTouchInputOverride::OnTouchStart, On_TouchStart, false);
}
void WebGLTouch::OnWebTouchMove(std::string_view info) {
    Process(info, &WebGLTouchInputOverride::OnTouchMove, On_TouchDown, false);
}
void WebGLTouch::OnWebTouchEnd(std::string_view info) { Process(info, &WebGLTouchInputOverride::OnTouchEnd, On_TouchUp, true); }
void WebGLTouch::OnWebTouchCancel(std::string_view info) {
    Process(info, &WebGLTouchInputOverride::OnTouchCancel, On_TouchCancel, true);
}

void WebGLTouch::Process(std::string_view info, Feed feed, const TouchEvent& event, bool isOver) {
    for (const WebTouchItem& item : GetWebTouchList(info)) {
        if (isOver) EventSystem::UnUseRycastStopOptimizeInGestureSwipe(item.identifier);
        if (wXTouchInputOverride) (wXTouchInputOverride.Get()->*feed)(item.identifier, item.position);
        event.Invoke(item.identifier, item.position);
    }
}

std::vector<WebGLTouch::WebTouchItem> WebGLTouch::GetWebTouchList(std::string_view text) {
    const std::vector<std::string> fields = Split(text, ',');
    // A comma at the end leaves an empty field, which does not count. Three fields make a touch.
    const std::size_t count = fields.size() - fields.back().empty();
    std::vector<WebTouchItem> list;
    for (std::size_t i = 0; i + 2 < count; i += 3) {
        const int identifier = ReadWholeNumber(fields[i]);
        list.push_back({identifier, Vector2(ReadWholeNumber(fields[i + 1]), ReadWholeNumber(fields[i + 2]))});
    }
    return list;
}

int WebGLTouch::GetTouchCount() { return wXTouchInputOverride ? wXTouchInputOverride->GetTouchCount() : 0; }

TouchPhase WebGLTouch::GetTouchPhase(int index) {
    if (!wXTouchInputOverride || index >= GetTouchCount()) return TouchPhase::Stationary;
    return wXTouchInputOverride->GetTouch(index).phase;
}

}    // namespace client
