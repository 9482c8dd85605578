#pragma once

#include <vector>

#include "assets/delivery/IWebGLLoad.h"
#include "assets/delivery/download/WebGLLoadUtility.h"

namespace client {

/// Replaces the report server while it exists. Uploads are answered when the test calls `Answer`, never inside the upload.
///     ReportHost host;
///     profile.Stop(callback);
///     EXPECT_EQ(host["title_fps.csv"], "Time, ...");
///     host.Answer();
class ReportHost final : public IWebGLLoad {
public:
    struct Upload {
        std::string fileName, content, type;
        UploadCallback callback;
    };

    ReportHost() { WebGLLoadUtility::iWebglLoad = this; }
    ~ReportHost() override { WebGLLoadUtility::iWebglLoad = nullptr; }

    /// The last content uploaded under that name.
    std::string operator[](const std::string& fileName) const {
        for (auto upload = uploads.rbegin(); upload != uploads.rend(); ++upload)
            if (upload->fileName == fileName) return upload->content;
        return "no upload of that name";
    }
    /// Answers all waiting uploads one after the other, including those that begin in the meantime.
    void Answer(bool isSucc = true, const std::string& info = "thanks") {
        while (IsAsked()) AnswerOne(isSucc, info);
    }
    bool IsAsked() const { return answered < uploads.size(); }
    void AnswerOne(bool isSucc = true, const std::string& info = "thanks") {
        const UploadCallback callback = uploads.at(answered++).callback;
        callback(isSucc, info);
    }

    std::vector<Upload> uploads;    // in their order

private:
    bool IsExistABInWxCache(const std::string&, const std::string&) override { return false; }
    bool IsExistLzmaDecompressInWxCache(const std::string&, std::int32_t&) override { return false; }
    Ref<AssetBundle> TryLoadABInWxCache(const std::string&, const std::string&, const std::string&, bool, std::int32_t) override {
        return {};
    }
    std::int32_t TryLoadBytesInWxCache(const std::string&, SharedBuffer&) override { return 0; }
    std::int32_t TryLoadLzmaDecompressInWxCache(const std::string&, SharedBuffer&) override { return 0; }
    void WriteDecompressLzmaBytesInWxCache(const std::string&, const std::string&, const SharedBuffer&) override {}
    void UploadFile(const std::string& fileName, const std::string& content, const std::string& type,
                    const UploadCallback& callback) override {
        uploads.push_back({fileName, content, type, callback});
    }
    std::string GetReportTitle() override { return "title"; }

    std::size_t answered = 0;
};

}    // namespace client
