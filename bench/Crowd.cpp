// The isle with 200 and with 400 other players who walk, talk and throw stars. Compares whole frames with their animation, drawing
// and UI. These include the late calls, in which scarves swing and names follow the players' heads. The GPU is not measured. The
// program also reports each part of the frame, so that the most expensive ones are easy to find. "others" is a plain loop over as
// much memory as 200 players take; it runs between the frames with 200 players.
#include <map>

#include "core/host/WebGLPlayerPrefs.h"
#include "engine/base/Clock.h"
#include "guests/Guests.h"
#include "support/FrameCosts.h"
#include "support/Records.h"

namespace client {
namespace {

using Parts = std::map<std::string, Times>;
Parts* parts = nullptr;    // the times of each part of the frame; null between measurements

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

void Play(Game& game, Guests& guests, int frames, Records* others = nullptr) {
    for (int frame = 0; frame < frames; ++frame) {
        guests.Live(Clock::GetStep());
        game.RunFrame();
        if (!others) continue;
        const double start = TimeNow();
        others->Visit(1);
        if (Application::onFramePart) (*parts)["others"].push_back(TimeNow() - start);
    }
}

void Measure(Game& game, Guests& guests, int count, Parts& all, Records* others = nullptr) {
    guests.SetCount(count);
    Play(game, guests, 600, others);    // until all guests have arrived or left, one each frame
    parts = &all;
    Application::onFramePart = NotePart;
    Play(game, guests, 300, others);
    Application::onFramePart = nullptr;
}

void ReportAll(int count, const Parts& all) {
    double steps = 0;
    for (const auto& [part, times] : all) {
        const double time = PartOf(times, 0.5);
        if (part == "animation" || part == "late calls" || part == "UI" || part == "drawing") steps += time;
        Report(Format("Frame/{0}/{1}", count, part), time);
    }
    Report(Format("Frame/{0}/steps", count), steps);
    if (!all.contains("others")) return;
    const double others = PartOf(all.at("others"), 0.5);
    Report(Format("Frame/{0}/all_others", count), PartOf(all.at("all"), 0.5) + others);
    Report(Format("Frame/{0}/steps_others", count), steps + others);
}

}    // namespace
}    // namespace client

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game(720, 1280, 0.02, true);
    WebGLPlayerPrefs::SetInt("arrived", 1);    // skip the opening scene
    game.EnterIsle();
    Guests guests(game.GetGamePort());
    const std::int64_t memoryWithoutGuests = MemoryUse::Read().inUse;
    guests.SetCount(200);
    Play(game, guests, 600);
    Records others(1, MemoryUse::Read().inUse - memoryWithoutGuests);
    // Alternate, so that a change in the machine's speed affects both.
    Parts few, many;
    for (int turn = 0; turn < 3; ++turn) {
        Measure(game, guests, 200, few, &others);
        Measure(game, guests, 400, many);
    }
    ReportAll(200, few);
    ReportAll(400, many);
    benchmark::RunSpecifiedBenchmarks();
}
