/*
 * Spreads copies at random over a disc of ground and returns their matrices as JSON. `FindPlaces`
 * only reads the ground, which must be complete by then.
 */
#include "Scatter.h"

#include <random>

#include "engine/object/Describe.h"

namespace builder {
namespace {

constexpr int mostCopies = 100000;

}    // namespace

void Scatter::Describe() {
    engine::Description<Scatter>("Scatter")
        .Stored("map", &Scatter::map)
        .Stored("count", &Scatter::count)
        .Stored("center", &Scatter::center)
        .Stored("radius", &Scatter::radius)
        .Stored("size", &Scatter::size)
        .Stored("seed", &Scatter::seed);
}

Json Scatter::FindPlaces(const Ground& ground) const {
    if (count < 0 || count > mostCopies) throw ContentError(".count: at most " + std::to_string(mostCopies) + " copies");
    std::mt19937 dice(static_cast<unsigned>(seed));
    // From 0 to 1, both included. The standard fixes the numbers of mt19937, so a seed repeats its
    // sequence; library distributions may differ between platforms.
    const auto part = [&] { return static_cast<float>(dice()) / static_cast<float>(std::mt19937::max()); };
    Json places = Json::array();
    for (int i = 0; i < count; ++i) {
        // The root spreads copies evenly over the area: a quarter of them fall within half the
        // radius. Each copy draws four numbers in this order, and changing that moves the copies
        // of existing seeds.
        const float angle = part() * 2 * engine::pi, distance = radius * std::sqrt(part()), turn = part() * 360;
        const float scale = engine::Lerp(size.x, size.y, part());
        const float x = center.x + distance * std::cos(angle), z = center.y + distance * std::sin(angle);
        const std::optional<float> height = ground.HeightAt(x, z);
        if (!height) throw ContentError(": there is no ground everywhere within this radius");
        const engine::Matrix4 matrix = engine::Pose({x, *height, z}, engine::FromEuler({0, turn, 0}), engine::Vector3(scale));
        Json& numbers = places.emplace_back(Json::array());
        // Millimetres are enough, and short numbers make a small download.
        for (int column = 0; column < 4; ++column)
            for (int row = 0; row < 4; ++row) numbers.push_back(std::round(double{matrix[column][row]} * 1000) / 1000);
    }
    return places;
}

}    // namespace builder
