// Compares a frame of the isle in profile mode, with all profiles that start by themselves, and one without it. Without a GPU.
#include <numeric>

#include "core/host/WebGLPlayerPrefs.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/tools/ShowFPS.h"
#include "support/FrameCosts.h"

/// The average, not the median: the profile of the scripts only measures a few frames, and they must count.
static double AverageOf(const client::Times& times) {
    return std::accumulate(times.begin(), times.end(), 0.0) / static_cast<double>(times.size());
}

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game(720, 1280, 0.02, true);
    WebGLPlayerPrefs::SetInt("arrived", 1);    // skip the opening scene
    Times plain, profiles;
    // Alternate, so that a change in the machine's speed affects both.
    for (const bool isOn : {false, true, true, false, false, true}) {
        WebGLPlayerPrefs::SetInt("openprofile_kp62", isOn);
        game.Restart();
        game.EnterIsle();
        ShowFPS::SetSwich("false");    // hides the overlay, which is measured separately
        if (WebGLProfiles::isOpen != isOn) throw std::runtime_error("The profiles are not as they should be");
        for (int frame = 0; frame < 2000; ++frame) (isOn ? profiles : plain).push_back(TimeOf(game));
    }
    Report("FrameOfTheIsle/profiles", AverageOf(profiles));
    Report("FrameOfTheIsle/plain", AverageOf(plain));
    benchmark::RunSpecifiedBenchmarks();
}
