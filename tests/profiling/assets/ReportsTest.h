#pragma once

#include "assets/pools/PoolsTest.h"
#include "profiling/ReportHost.h"
#include "profiling/WebGLProfiles.h"

namespace client {

/// The hub is open, and time is handed in. Nobody but the test starts a profile.
class ReportsTest : public PoolsTest {
protected:
    ReportsTest();
    ~ReportsTest() override;

    /// A frame that takes so long.
    static void Wait(double seconds);
    template <class Profile>
    static Profile& Start() {
        auto& profile = WebGLProfiles::GetProfile<Profile>();
        profile.Start();
        return profile;
    }
    /// What the combined report gets from a profile, once its files have been sent.
    std::string Generate(WebGLBaseProfile& profile);
    /// The lines of a table, without the first.
    std::vector<std::string> RowsOf(const std::string& fileName) const;

    ReportHost host;
};

}    // namespace client
