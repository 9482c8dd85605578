#pragma once

#include <string>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "profiling/TableProfile.h"

namespace client {

/// Records how often and how long each screen is open, and how much it draws. The scripts report screens with the events
/// "OpenView bag" and "CloseView bag", which also count while the profile is stopped.
class WebGLUIProfile final : public TableProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLUIProfile;
    WebGLUIProfile() : TableProfile("ui.csv", "【UI】") {}

    void AddEventName(const std::string& eventName) override;
    std::string MakeTable() override;

    void OnOpenView(const std::string& viewName);
    void OnCloseView(const std::string& viewName);
    /// The UI's draw calls in one frame, as counted by the host page. They count for the screen that was opened last.
    void RecordGLRenderInfo(int dc);

private:
    struct UIItem {
        std::string name;
        float openTime;
        int dc = 0;
    };
    struct RecordItem {
        int openCount = 0;
        float totalTime = 0;
        int dc = 0;
    };

    std::vector<UIItem>::iterator FindOpen(const std::string& viewName);

    OrderedMap<std::string, RecordItem> recordDic;    // by screen
    std::vector<UIItem> openViewList;                 // in the order in which they were opened
};

}    // namespace client
