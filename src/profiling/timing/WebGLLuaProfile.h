#pragma once

#include <functional>
#include <string>

#include "profiling/WebGLBaseProfile.h"

namespace client {

/// Asks the scripts what they cost.
class WebGLLuaProfile final : public WebGLBaseProfile {
public:
    static constexpr auto type = WebGLProfileType::WebGLLuaProfile;

    void SetIsAutoLuaProfile(bool /*isAutoLuaCpuProfile*/, bool /*isAutoLuaSummaryProfile*/, bool /*isAutoLuaMemProfile*/) {}
    /// The scripts' side. A function that they lack gives an empty text, or false.
    void SetLuaAction(const std::function<void(int type)>& /*startAction*/, const std::function<std::string()>& /*stopAction*/,
                      const std::function<std::string()>& /*getAction*/,
                      const std::function<bool()>& /*checkProfileIsNeedComplete*/) {}
};

}    // namespace client
