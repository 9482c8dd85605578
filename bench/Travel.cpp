// A new player starts the game and travels to maps that are not downloaded yet. Compares the frames from the request until the new
// map has its full textures with standing frames on the slower of the two maps. The picture has the size of a phone's screen.
#include "assets/delivery/download/WebGLLoadUtility.h"
#include "assets/delivery/resident/WebGLAssetPools.h"
#include "scene/RSceneEngine.h"
#include "support/FrameCosts.h"

namespace client {
namespace {

bool IsLoading() {
    return Web::CountOpen() + WebGLLoadUtility::downloadingCount + WebGLAssetPools::GetTotalPoolWaitDownloadCount() +
               WebGLAssetPools::GetTotalPoolWaitLoadCount() !=
           0;
}

/// Returns the frame times until the map shows and all loads have been finished for some frames.
Times Travel(Game& game, int scene, const char* thingThere) {
    GameRoot::Instance()->ExecuteGm(Format("require('travel').Ask({0}) return 'off'", scene));
    Times times;
    for (int quiet = 0; quiet < 20; quiet = IsLoading() || !RSceneEngine::GetLinkTransform(thingThere) ? 0 : quiet + 1)
        times.push_back(TimeOf(game));
    return times;
}

double MedianOfStanding(Game& game) {
    Times times;
    for (int i = 0; i < 60; ++i) times.push_back(TimeOf(game));
    return PartOf(times, 0.5);
}

}    // namespace
}    // namespace client

int main(int count, char** words) {
    using namespace client;
    benchmark::Initialize(&count, words);
    Game game(720, 1280, 0);
    game.EnterIsle();
    Report("ToTheIsle/slowest", game.GetSlowestFrame());
    double last = MedianOfStanding(game);
    Report("ToTheIsle/standing", last);
    const std::pair<int, const char*> maps[] = {{2, "to_cave"}, {3, "to_wood"}};
    for (const auto& [scene, thingThere] : maps) {
        const Times way = Travel(game, scene, thingThere);
        const double now = MedianOfStanding(game);
        const std::string name = scene == 2 ? "ToTheWood" : "ToTheCave";
        Report(name + "/most", PartOf(way, 0.99));
        Report(name + "/slowest", PartOf(way, 1));
        Report(name + "/standing", std::max(last, now));
        last = now;
    }
    benchmark::RunSpecifiedBenchmarks();
}
