#pragma once

#include "profiling/ReportHost.h"
#include "profiling/WebGLProfiles.h"
#include "support/PoolsFixture.h"

namespace client {

/// Opens the hub. The test sets the time and starts the profiles.
class ReportsFixture : public PoolsFixture {
protected:
    ReportsFixture();
    ~ReportsFixture() override;

    /// Runs one frame of this length.
    static void Wait(double seconds);
    template <class Profile>
    static Profile& Start() {
        auto& profile = WebGLProfiles::GetProfile<Profile>();
        profile.Start();
        return profile;
    }
    /// Returns the section that a profile adds to the combined report, after its files have been uploaded.
    std::string Generate(WebGLBaseProfile& profile);
    /// The lines of a table, without the header.
    std::vector<std::string> RowsOf(const std::string& fileName) const;

    ReportHost host;
};

}    // namespace client
