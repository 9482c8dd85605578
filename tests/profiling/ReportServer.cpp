#include "profiling/ReportServer.h"

#include "engine/base/MainThread.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/FrameCalls.h"
#include "engine/object/Scene.h"
#include "engine/web/Web.h"
#include "profiling/WebGLProfiles.h"
#include "render/kernel/SRPEngine.h"
#include "script/DescribeAll.h"
#include "support/WaitUntil.h"

namespace client {
namespace {

bool Names(const std::string& part, const std::string& fileName) {
    return !part.empty() && fileName.find(part) != std::string::npos;
}

}    // namespace

ReportServer::ReportServer() : server([this](const Exchange& exchange) { return Answer(exchange); }) {
    DescribeAll();
    Graphics::Initialize({.isSilent = true});
    SRPEngine::StartUpEngine();
    SRPEngine::CheckRuntimeInstance();
    SRPEngine::isAutoUpdate = false;
    WebGLProfiles::SetReportUrl(server.Url("/profile/report"), "kp62_cn_dev");
}

ReportServer::~ReportServer() {
    WebGLProfiles::OnGameStop();
    SRPEngine::DisposeEngine();
    Scene::Clear();
    Web::Stop();
    MainThread::Clear();
}

bool ReportServer::Answer(const Exchange& exchange) {
    const std::string fileName = exchange.target.substr(exchange.target.rfind('/') + 1);
    const std::lock_guard lock(mutex);
    const auto file = files.find(fileName);
    if (Names(refusedDownload, fileName))
        exchange.Answer(500, "a page of the server's own");
    else if (file == files.end())
        exchange.Answer(404, "no such file");
    else
        exchange.Answer(200, file->second);
    return true;
}

std::string ReportServer::Get(const std::string& fileName) {
    const std::lock_guard lock(mutex);
    const auto file = files.find(fileName);
    return file == files.end() ? "no such file" : file->second;
}

void ReportServer::Put(const std::string& fileName, const std::string& content) {
    const std::lock_guard lock(mutex);
    files[fileName] = content;
}

std::vector<std::string> ReportServer::TakeUploads() {
    std::vector<std::string> names;
    for (; taken < host.uploads.size(); ++taken) names.push_back(host.uploads[taken].fileName + ' ' + host.uploads[taken].type);
    return names;
}

void ReportServer::RunFrame() {
    MainThread::RunPosted();
    SRPEngine::ExecuteUpdate();
    FrameCalls::RunRoutines();
    for (const std::size_t end = host.uploads.size(); answered < end && !Names(heldUpload, host.uploads[answered].fileName);) {
        const ReportHost::Upload upload = host.uploads[answered++];
        const bool isRefused = Names(refusedUpload, upload.fileName);
        if (!isRefused) Put(upload.fileName, upload.content);
        host.AnswerOne(!isRefused, isRefused ? "the disk is full" : "thanks");
    }
    FinishDestroys();
}

IWebGLLoad::UploadCallback ReportServer::Note() {
    ++waiting;
    return [this](bool isSucc, const std::string& info) {
        --waiting;
        if (!outcome.empty()) outcome += ", ";
        outcome += (isSucc ? "ok " : "failed ") + info;
    };
}

void ReportServer::RunUntilDone() {
    ASSERT_TRUE(WaitUntil([this] { return waiting == 0; }, [this] { RunFrame(); }));
    RunFrame();    // for uploads without a callback
}

}    // namespace client
