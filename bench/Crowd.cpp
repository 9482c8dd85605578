// The isle with 200 and with 400 other players who walk, talk and throw stars: a whole frame, next to its animation, drawing and UI
// alone. To these belong the late calls, in which scarves swing and names follow their heads. No GPU is in it. Each part of the frame
// is a figure of its own: what leads that list is worth a look.
#include <map>

#include "core/host/WebGLPlayerPrefs.h"
#include "engine/base/Clock.h"
#include "guests/Guests.h"
#include "support/FrameCosts.h"

namespace client {
namespace {

using Parts = std::map<std::string, Times>;
Parts* parts = nullptr;    // of the frames that are measured

double TimeNow() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + 1e-9 * static_cast<double>(now.tv_nsec);
}

void NotePart(const char* part) {
    static std::string current;
    static double start = 0, startOfFrame = 0;
    const double now = TimeNow();
    if (current.empty())
        startOfFrame = now;
    else
        (*parts)[current].push_back(now - start);
    current = part;
    if (current.empty()) (*parts)["all"].push_back(now - startOfFrame);
    start = TimeNow();
}

void Measure(Game& game, Guests& guests, int count, Parts& all) {
    guests.SetCount(count);
    const auto run = [&](int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            guests.Live(Clock::GetStep());
            game.RunFrame();
        }
    };
    run(600);    // until all are there, or have gone: one a frame
    parts = &all;
    Application::partListener = NotePart;
    run(300);
    Application::partListener = nullptr;
}

void ReportAll(int count, const Parts& all) {
    double steps = 0;
    for (const auto& [part, times] : all) {
        const double time = PartOf(times, 0.5);
        if (part == "animation" || part == "late calls" || part == "UI" || part == "drawing") steps += time;
        Report(Format("Frame/{0}/{1}", count, part), time);
    }
    Report(Format("Frame/{0}/steps", count), steps);
}

}    // namespace
}    // namespace client

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game(720, 1280, 0.02, true);
    WebGLPlayerPrefs::SetInt("arrived", 1);    // no scene first
    game.EnterIsle();
    Guests guests(game.GetGamePort());
    // In turns, so that both feel it when the machine changes its pace.
    Parts few, many;
    for (int turn = 0; turn < 3; ++turn) {
        Measure(game, guests, 200, few);
        Measure(game, guests, 400, many);
    }
    ReportAll(200, few);
    ReportAll(400, many);
    benchmark::RunSpecifiedBenchmarks();
}
