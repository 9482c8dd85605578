#pragma once

#include <string_view>
#include <vector>

#include "core/page/WebGLTouchInputOverride.h"
#include "engine/base/Callback.h"

namespace client {

/// Touches that a host page reports. The UI gets them through `WebGLTouchInputOverride`, and controls that read raw touches
/// through the events.
class WebGLTouch {
public:
    struct WebTouchItem {
        int identifier;
        Vector2 position;    // in pixels, as the page sends it
    };
    using TouchEvent = Event<int, const Vector2&>;    // identifier, position

    static inline TouchEvent On_TouchStart, On_TouchDown, On_TouchUp, On_TouchCancel;

    static void Initialize();
    static void Dispose() {}
    static bool IsUseWebGLTouch();

    // `info` lists touches: "3,100,200,4,10,20" means touch 3 at (100, 200) and touch 4 at (10, 20). If a field is not a whole
    // number, the call throws and changes nothing.
    static void OnWebTouchStart(std::string_view info);
    static void OnWebTouchMove(std::string_view info);
    static void OnWebTouchEnd(std::string_view info);
    static void OnWebTouchCancel(std::string_view info);
    static std::vector<WebTouchItem> GetWebTouchList(std::string_view text);

    static int GetTouchCount();
    /// `Stationary` if there is no such touch.
    static TouchPhase GetTouchPhase(int index);

private:
    using Feed = void (WebGLTouchInputOverride::*)(int identifier, Vector2 position);
    static void Process(std::string_view info, Feed feed, const TouchEvent& event, bool isOver);

    static inline Ref<WebGLTouchInputOverride> wXTouchInputOverride;
};

}    // namespace client
