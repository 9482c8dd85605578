#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "profiling/ReportHost.h"
#include "support/LoopbackServer.h"

namespace client {

/// A report server that answers by itself and stores uploads, so that `WebGLProfiles::DownloadFile` finds them.
///     ReportServer server;
///     profile.Stop(server.Note());
///     server.RunUntilDone();
///     EXPECT_EQ(server.outcome, "ok thanks");
///     EXPECT_EQ(server.Get("title_fps.csv"), "...");
class ReportServer {
public:
    ReportServer();
    ~ReportServer();

    std::string Get(const std::string& fileName);
    void Put(const std::string& fileName, const std::string& content);
    /// Names and types of the uploads since the last call: "title_fps.csv application/csv".
    std::vector<std::string> TakeUploads();

    // Faults for files with these texts in their names.
    std::string refusedUpload, refusedDownload;
    std::string heldUpload;    // gets no answer

    void RunFrame();
    /// A callback that adds the result to `outcome`: "ok INFO" or "failed INFO".
    IWebGLLoad::UploadCallback Note();
    /// Runs frames until all these callbacks have been called.
    void RunUntilDone();
    std::string outcome;

private:
    bool Answer(const Exchange& exchange);

    ReportHost host;
    std::size_t answered = 0, taken = 0;
    int waiting = 0;
    std::mutex mutex;    // downloads are answered on a thread of their own
    std::map<std::string, std::string> files;
    LoopbackServer server;
};

}    // namespace client
