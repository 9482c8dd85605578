#pragma once

#include <cstdint>
#include <string_view>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Counts the messages of the game server's connection by id, and lists when a connection was requested, made and lost. Callers
/// check `isOpen` first. It is static, like the functions, because the network clients have no profile object. A stop keeps the
/// counts; only a restart clears them. Main thread only.
class WebGLSocketProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLSocketProfiles;
    static inline bool isOpen = false;

    static void OnReqConnect(std::string_view address);
    static void OnSocketConnect(std::string_view address);
    static void OnSendMsg(std::uint16_t msgCode, int byteSize);
    static void OnReceiveMsg(std::uint16_t msgCode, int byteSize);
    static void OnReqCloseSocket(std::string_view address, std::string_view reason);
    static void OnSocketClose(std::string_view address, std::string_view statusCode, std::string_view reason);
    static void OnSocketError(std::string_view address, std::string_view error);

    void OnGameStop() override;
    void Start() override { SetIsOpen(true); }
    /// Uploads both files. The callback gets the result of the second one.
    void Stop(const ReportComplete& callback) override;

private:
    /// Sets the static flag and the one of the base class.
    void SetIsOpen(bool value) { isOpen = WebGLBaseProfile::isOpen = value; }

    struct Run;
    static Run run;

    static void Report(const ReportComplete& callback);
    static void ReportMsg(const ReportComplete& callback);
};

}    // namespace client
