#include "render/kernel/WebGLJobs.h"

#include "render/kernel/SRPScheduler.h"

namespace client {

void WebGLJobs::OnInitialize() {
    handle = SRPScheduler::Instance().AddFrameListener([this] { Update(); });
}

void WebGLJobs::OnDispose() {
    SRPScheduler::Instance().RemoveFrameListener(handle);
    Clear();
}

void WebGLJobs::Update() {
    for (std::size_t i = 0; i < jobs.size();) {
        for (int count = 0; count < jobs[i].loopCountInFrame && jobs[i].curIndex < jobs[i].length; ++count) {
            const auto body = jobs[i].webGLJobBody;
            body->Execute(jobs[i].curIndex++);
            if (i >= jobs.size()) return;    // the job has cleared the list
        }
        if (jobs[i].curIndex < jobs[i].length)
            ++i;
        else
            jobs.erase(jobs.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

}    // namespace client
