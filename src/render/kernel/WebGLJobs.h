#pragma once

#include <memory>
#include <vector>

#include "core/schedule/FrameTasks.h"
#include "render/kernel/RenderService.h"

namespace client {

class IWebGLJobBody {
public:
    virtual ~IWebGLJobBody() = default;
    virtual void Execute(int index) = 0;
};

/// A long loop, split over several frames.
struct WebGLJobHandle {
    std::shared_ptr<IWebGLJobBody> webGLJobBody;
    int length = 0;
    int loopCountInFrame = 1;
    int curIndex = 0;
};

/// Runs a part of each long loop in every frame.
class WebGLJobs final : public RenderService<WebGLJobs> {
public:
    void Add(WebGLJobHandle job) { jobs.push_back(std::move(job)); }
    void Clear() { jobs.clear(); }
    bool IsEmpty() const { return jobs.empty(); }

private:
    void OnInitialize() override;
    void OnDispose() override;
    void Update();

    FrameTasks::FrameListener handle = 0;
    std::vector<WebGLJobHandle> jobs;
};

}    // namespace client
