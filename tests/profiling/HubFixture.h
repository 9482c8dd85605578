#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"
#include "profiling/ReportHost.h"
#include "profiling/WebGLProfiles.h"
#include "render/kernel/DescribeKernel.h"
#include "render/kernel/SRPEngine.h"

namespace client {

/// Opens the hub with a report server. Tests choose the length of each frame. The time begins with a whole second.
class HubFixture : public testing::Test {
protected:
    HubFixture() {
        DescribeObjects();
        DescribeKernel();
        SRPEngine::StartUpEngine();
        SRPEngine::CheckRuntimeInstance();
        SRPEngine::isAutoUpdate = false;
        Clock::SetStep(1);
        Clock::Advance(1 + std::ceil(Clock::Seconds()) - Clock::Seconds());
        SRPEngine::ExecuteUpdate();
        WebGLProfiles::OpenProfile();
    }
    ~HubFixture() override {
        WebGLProfiles::OnGameStop();
        SRPEngine::DisposeEngine();
        Scene::Clear();
        Clock::SetStep(0);
    }

    /// Multiples of 1/64 s add up exactly in a float.
    static void RunFrames(int count, double seconds) {
        for (int i = 0; i < count; ++i) {
            Clock::SetStep(seconds);
            Clock::BeginFrame();
            SRPEngine::ExecuteUpdate();
            WebGLProfiles::Update();
        }
    }

    /// A callback that adds the result to `outcomes`: "ok thanks".
    ReportComplete Note() {
        return [this](bool isSucc, const std::string& info) { outcomes.push_back((isSucc ? "ok " : "failed ") + info); };
    }
    std::vector<std::string> outcomes;

    /// Stops the profile, and returns the text of its last file with that name.
    template <class Profile>
    std::string Report(const std::string& kind) {
        WebGLProfiles::GetProfile<Profile>().Stop(Note());
        host.Answer();
        return host["title_" + kind];
    }

    ReportHost host;
};

}    // namespace client
