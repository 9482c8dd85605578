#include "profiling/ReportFile.h"

#include "assets/delivery/download/WebGLLoadUtility.h"
#include "engine/base/LocalTime.h"
#include "engine/base/MainThread.h"
#include "engine/base/WithoutPasswords.h"
#include "profiling/WebGLProfiles.h"

namespace client {

void UploadReport(const std::string& kind, const std::string& content, const std::string& type, const ReportComplete& callback) {
    UploadFile(Format("{0}_{1}", WebGLProfiles::GetTitle(), kind), content, type, callback);
}

void UploadFile(const std::string& fileName, const std::string& content, const std::string& type,
                const ReportComplete& callback) {
    if (WebGLLoadUtility::iWebglLoad)
        return WebGLLoadUtility::iWebglLoad->UploadFile(fileName, WithoutPasswords(content), type, callback);
    MainThread::Post([callback] { callback(false, "The client is restarting"); });
}

std::string LongTimeText() {
    const LocalTime now = LocalTime::Now();
    return Format("{0:00}:{1:00}:{2:00}", now.hour, now.minute, now.second);
}

}    // namespace client
