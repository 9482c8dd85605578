#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/json/JsonElement.h"

namespace client {

/// Tells the operator how far each start comes: one short line for each step, to the address that the query reply names.
/// Nobody waits for an answer.
class ReportMgr {
public:
    static void Describe();

    static void Initialize() {}
    static void OnGameStop() {}

    static void Step(std::int32_t stepId);

    // From the query reply; empty without one.
    static std::string GetReportUrl();
    static std::string GetAgentID();
    static std::string GetPackageVersion();
    static std::string GetAssetVersion();

    static std::string GetDeviceID();
    static std::string GetDeviceModel();
    static std::string GetDeviceSystem();
    static std::string GetReportPlatName() { return "android_app"; }
    /// The first four bytes as a little-endian number: how the report server writes channel ids.
    static std::int32_t StrToInt32(std::string_view text);

    /// The first query reply of all; restarts keep it.
    static std::optional<JsonObject>& queryTab;

private:
    static const JsonObject* GetQueryTab();
    static std::string GetText(std::initializer_list<std::string_view> path);

    struct Lasting;
    static Lasting lasting;
};

}    // namespace client
