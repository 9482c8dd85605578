#pragma once

#include <string>

#include "core/Client.h"
#include "engine/object/Component.h"

namespace client {

/// Receives the messages of a host page, which addresses it by the name of its object. Only the web host has such a page.
class JsToClient final : public Component {
public:
    static void Describe();
    static void Initialize();

    static JsToClient* Instance() { return instance.Get(); }
    static inline bool isFocusClient = true;    // the page's canvas has the keyboard focus

    // The messages. Touches are ignored unless the page is a mobile one.
    void OnTouchStart(const std::string& info);
    void OnTouchMove(const std::string& info);
    void OnTouchEnd(const std::string& info);
    void OnTouchCancel(const std::string& info);
    void OnFocusCanvas(int is_focus) { isFocusClient = is_focus != 0; }
    void SetWebGLRenderInfo(const std::string& inforStr);
    void OnRecordGLBufferData(int glBufferDataSize);
    void ConsoleErrorLog(const std::string& errorLog);
    void SetFrameDebugGLCmdNames(const std::string& glCmdNames);
    void OnCaptureFrameDebugCmdData(const std::string& frameCmdData);

private:
    static inline Ref<JsToClient> instance;
};

}    // namespace client
