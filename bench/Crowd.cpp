// The isle with 200 and with 400 other players who walk, talk and throw stars: a whole frame, next to its animation, drawing and UI
// alone. No GPU is in it. Each part of the frame is a figure of its own: what leads that list is worth a look.
#include <map>

#include "core/host/WebGLPlayerPrefs.h"
#include "engine/base/Clock.h"
#include "guests/Guests.h"
#include "support/FrameCosts.h"

namespace client {
namespace {

std::map<std::string, Times> parts;    // of the frames with this crowd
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
        parts[current].push_back(now - start);
    current = part;
    if (current.empty()) parts["all"].push_back(now - startOfFrame);
    start = TimeNow();
}

void Measure(Game& game, Guests& guests, int count) {
    guests.SetCount(count);
    const double step = Clock::GetStep();
    const auto run = [&](int frames) {
        for (int frame = 0; frame < frames; ++frame) {
            guests.Live(step);
            game.RunFrame();
        }
    };
    game.RunUntil([&] {
        run(1);
        return Object::CountByType()["Animator"] >= count;
    });
    run(500);
    parts.clear();
    Application::partListener = NotePart;
    run(1500);
    Application::partListener = nullptr;
    double steps = 0;
    for (const auto& [part, times] : parts) {
        const double time = PartOf(times, 0.5);
        if (part == "animation" || part == "drawing" || part == "UI") steps += time;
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
    for (const int players : {200, 400}) Measure(game, guests, players);
    benchmark::RunSpecifiedBenchmarks();
}
