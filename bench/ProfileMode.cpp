// A frame of the isle with all profiles that start with the game, next to one without profile mode. No GPU is in it.
#include <numeric>

#include "core/host/WebGLPlayerPrefs.h"
#include "profiling/WebGLProfiles.h"
#include "profiling/tools/ShowFPS.h"
#include "support/FrameCosts.h"

/// What the scripts cost is measured in a few frames alone, which must count too.
static double AverageOf(const client::Times& times) {
    return std::accumulate(times.begin(), times.end(), 0.0) / static_cast<double>(times.size());
}

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game(720, 1280, 0.02, true);
    WebGLPlayerPrefs::SetInt("arrived", 1);    // no scene first
    Times plain, profiles;
    // In turns, so that both feel it when the machine changes its pace.
    for (const bool isOn : {false, true, true, false, false, true}) {
        WebGLPlayerPrefs::SetInt("openprofile_kp62", isOn);
        game.Restart();
        game.EnterIsle();
        ShowFPS::SetSwich("false");    // what writes figures on the screen is no profile
        if (WebGLProfiles::isOpen != isOn) throw std::runtime_error("The profiles are not as they should be");
        for (int frame = 0; frame < 2000; ++frame) (isOn ? profiles : plain).push_back(TimeOf(game));
    }
    Report("FrameOfTheIsle/profiles", AverageOf(profiles));
    Report("FrameOfTheIsle/plain", AverageOf(plain));
    benchmark::RunSpecifiedBenchmarks();
}
