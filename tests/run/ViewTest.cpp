#include <filesystem>
#include <random>

#include "actors/camera/CameraFollow.h"
#include "actors/movement/MoveableObject.h"
#include "engine/graphics/components/Camera.h"
#include "engine/graphics/components/Renderer.h"
#include "render/features/Features.h"
#include "render/features/ISkybox.h"
#include "run/SampleFixture.h"
#include "support/Rounds.h"

namespace client {
namespace {

constexpr int width = 480, height = 270;

struct NoSky final : ISkybox {
    bool Draw(PipelineContext& /*pipelineContext*/) override { return true; }
};

/// What the camera that follows the player shows of him, on the sample's maps.
class ViewTest : public SampleFixture {
protected:
    using Pixels = std::vector<Color32>;

    void Visit() {
        Play(gameServer.gamePort);
        Enter("Kai");
        Screen::Resize(width, height);
        Clock::SetStep(0.1);
        GameRoot::Instance()->ExecuteGm("require('travel').Update = function() end return 'he stays, wherever he stands'");
        Scene::Find("GameRoot/UICamera")->GetComponent<Camera>()->SetEnabled(false);    // screens hide parts of the world
    }

    /// Puts the player on a random place to which he could walk.
    static void PlaceAnywhere(int seed) {
        GameRoot::Instance()->ExecuteGm(Format(R"(
            local ways, world = require "ways", require "world"
            local map, last, x, z = require("map_list")[world.GetScene()]
            math.randomseed({0})
            repeat
                x, z = map.x + math.random() * map.width * map.cellSize, map.z + math.random() * map.height * map.cellSize
                local way = ways.Find(world.GetLanding(), x, z)
                last = way[#way]
            until last and math.abs(last.x - x) + math.abs(last.z - z) < 0.01
            Engine.SceneObject.FindByPath("Kai"):GetComponent("MoveableObject"):SetPosition(x, 30, z)
            return "placed")",
                                               seed));
    }

    /// Turns the camera with a finger, and waits until it rests.
    void Turn(float degrees) {
        Scene::Find("View")->GetComponent<CameraFollow>()->SwipeManual(degrees * 2, 0);
        Vector3 last;
        int restingFrames = 0;
        EXPECT_TRUE(RunUntil(
            [&] {
                const Vector3 now = Camera::Main()->GetTransform().GetPosition();
                restingFrames = glm::distance(now, std::exchange(last, now)) < 0.01f ? restingFrames + 1 : 0;
                return restingFrames > 3;
            },
            100));
    }

    Pixels TakePicture() {
        RunFrames(1);
        return Screen::ReadPixels();
    }

    /// How much of the player is visible in a small disc at this height above his feet, from 0 to 1: the pixels that change when
    /// he is hidden.
    static float VisiblePart(const Pixels& with, const Pixels& without, float above) {
        const Camera& camera = *Camera::Main();
        const Vector3 place = Scene::Find("Kai")->GetTransform().GetPosition() + above * up;
        const Vector3 middle = camera.WorldToScreen(place);
        const float radius = camera.WorldToScreen(place + 0.15f * camera.GetTransform().GetUp()).y - middle.y;
        float all = 0, changed = 0;
        for (int i = 0; i < width * height; ++i) {
            const Vector2 pixel(static_cast<float>(i % width) + 0.5f, static_cast<float>(i / width) + 0.5f);
            if (glm::distance(pixel, Vector2(middle)) > radius) continue;
            const Color32 a = with[i], b = without[i];
            all += 1;
            if (std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > 12) changed += 1;
        }
        return all > 0 ? changed / all : 0;
    }

    /// How much of the lower third of the picture is empty, from 0 to 1, because the ground is cut open or ends there.
    float EmptyPart() {
        constexpr int third = width * height / 3;
        Camera& camera = *Camera::Main();
        const Color background = std::exchange(camera.background, {1, 0, 1, 1});
        camera.clearMode = CameraClear::Color;
        NoSky noSky;
        Features::Instance().AddOverrideSkybox(noSky);
        const Pixels picture = TakePicture();
        camera.clearMode = CameraClear::Sky;
        camera.background = background;
        return static_cast<float>(std::count(picture.begin(), picture.begin() + third, Color32(255, 0, 255))) / third;
    }

    /// Returns what is wrong with the picture; empty if nothing is. `name` is for the long run, which saves all pictures.
    std::string FindFault(const std::string& name, bool isOutside) {
        Clock::SetStep(1e-6);    // so that nothing moves from one picture to the next
        const Pixels with = TakePicture();
        if (IsLongRun()) {
            const Path pictures = Path(BUILD_DIR) / "pictures";
            std::filesystem::create_directories(pictures);
            EXPECT_TRUE(Screen::SavePicture(pictures / (name + ".png")));
        }
        SceneObject& player = *Scene::Find("Kai");
        std::vector<Renderer*> figure = player.GetComponentsInChildren<Renderer>();
        std::erase_if(figure, [](const Renderer* renderer) { return !renderer->IsEnabled(); });
        for (Renderer* renderer : figure) renderer->SetEnabled(false);
        const Pixels without = TakePicture();
        for (Renderer* renderer : figure) renderer->SetEnabled(true);

        const float head = VisiblePart(with, without, 1.6f), chest = VisiblePart(with, without, 1.1f);
        const float empty = isOutside ? EmptyPart() : 0;    // the rock around a cave is never drawn
        const Vector3 place = player.GetTransform().GetPosition();
        const float way = glm::distance(Camera::Main()->GetTransform().GetPosition(), place);
        Clock::SetStep(0.1);
        if (head > 0.6f && chest > 0.6f && way > 3 && empty < 0.02f) return {};
        return Format(
            "{0}, at {1} {2}: {3} of the head and {4} of the chest are visible, from {5} m; {6} of the ground is missing\n", name,
            place.x, place.z, head, chest, way, empty);
    }

    ServerProcess gameServer;
};

TEST_F(ViewTest, ThePlayerIsVisibleWhereverHeStands) {
    const int places = Rounds(3);
    Visit();
    for (const auto& [scene, map] : {std::pair(1, "isle"), std::pair(2, "wood"), std::pair(3, "cave")}) {
        if (scene > 1) Travel(scene);
        ASSERT_TRUE(WaitFor(std::string("place/") + map));
        ASSERT_TRUE(Settle());
        std::string faults;
        if (scene == 1) {
            // The last place is also behind the smoke of a chimney.
            for (const Vector2& behindAHouse : {Vector2(2.7f, 15.4f), Vector2(-6.6f, 13.7f), Vector2(10.5f, 18.8f)}) {
                Scene::Find("Kai")->GetComponent<MoveableObject>()->SetPosition({behindAHouse.x, 30, behindAHouse.y});
                Turn(0);
                faults += FindFault(Format("{0}_{1}", map, behindAHouse.x), true);
            }
        }
        for (int i = 1; i <= places; ++i) {
            PlaceAnywhere(i);
            Turn(static_cast<float>(std::mt19937(i)() % 8) * 45);
            faults += FindFault(Format("{0}_{1}", map, i), scene < 3);
        }
        EXPECT_LE(std::count(faults.begin(), faults.end(), '\n'), places / 50) << faults;
    }
}

}    // namespace
}    // namespace client
