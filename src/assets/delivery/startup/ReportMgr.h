#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/json/JsonElement.h"

namespace client {

/// Reports the progress of each start to the operator: one short line per step, sent to the URL in the query reply. Answers are
/// ignored.
class ReportMgr {
public:
    static void Describe();

    static void Initialize() {}
    static void OnGameStop() {}

    static void Step(std::int32_t stepId);

    // The texts from the query reply are empty before there is one.
    static std::string GetReportUrl();
    static std::string GetAgentID();
    static std::string GetPackageVersion();
    static std::string GetAssetVersion();

    static std::string GetDeviceID();
    static std::string GetDeviceModel();
    static std::string GetDeviceSystem();
    static std::string GetReportPlatName() { return "android_app"; }
    /// The first four bytes as a little-endian number, which is the report server's format for channel ids.
    static std::int32_t StrToInt32(std::string_view text);

    /// The first query reply since the program started. Kept across restarts.
    static std::optional<JsonObject>& queryTab;

private:
    static const JsonObject* GetQueryTab();
    static std::string GetText(std::initializer_list<std::string_view> path);

    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
