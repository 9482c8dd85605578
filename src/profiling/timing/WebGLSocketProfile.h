#pragma once

#include <cstdint>
#include <string_view>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Counts the traffic of the game server's connection. Callers ask `isOpen` first. Main thread only.
class WebGLSocketProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLSocketProfiles;
    static inline bool isOpen = false;    // one for all: the clients have no profile at hand

    static void OnReqConnect(std::string_view /*address*/) {}
    static void OnSocketConnect(std::string_view /*address*/) {}
    static void OnSendMsg(std::uint16_t /*msgCode*/, int /*byteSize*/) {}
    static void OnReceiveMsg(std::uint16_t /*msgCode*/, int /*byteSize*/) {}
    static void OnReqCloseSocket(std::string_view /*address*/, std::string_view /*reason*/) {}
    static void OnSocketClose(std::string_view /*address*/, std::string_view /*statusCode*/, std::string_view /*reason*/) {}
    static void OnSocketError(std::string_view /*address*/, std::string_view /*error*/) {}
};

}    // namespace client
