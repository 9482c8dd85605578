#include <cmath>
#include <limits>

#include "engine/particles/ParticleFixture.h"
#include "support/AllocationCounter.h"

namespace engine {
namespace {

constexpr float huge = std::numeric_limits<float>::max(), endless = std::numeric_limits<float>::infinity(),
                noNumber = std::numeric_limits<float>::quiet_NaN();

class ParticleSystemTest : public ParticleFixture {
protected:
    ParticleSystemTest() : ParticleFixture(true) {}

    static int CountAfter(ParticleSystem& system, int frames, double seconds) {
        RunFrames(frames, seconds);
        return static_cast<int>(system.GetParticles().size());
    }
};

TEST_F(ParticleSystemTest, CountsAndPathsFollowTheFormulasAtAnyFrameRate) {
    for (const int rate : {20, 120}) {
        ParticleSystem& system = AddSystem();
        system.delay = 0.5f;
        system.rate = 7;
        system.life = {2, 2};
        system.speed = {3, 3};
        system.gravity = 2;
        system.duration = 1;
        system.bursts = {{0.25f, 4}};
        system.Stop();
        system.Play();
        RunFrames(rate * 5 / 2 + rate / 10, 1.0 / rate);    // until 2.1 s after the first possible birth
        // Steady particles are born every 1/7 s; those of the first 0.1 s are dead. Bursts came at 0.25 and 1.25 s.
        std::vector<float> ages;
        for (int i = 1; i <= 14; ++i) ages.push_back(2.1f - static_cast<float>(i) / 7);
        for (int i = 0; i < 8; ++i) ages.push_back(i < 4 ? 1.85f : 0.85f);
        std::sort(ages.begin(), ages.end());
        std::vector<ParticleSystem::Particle> particles = system.GetParticles();
        std::sort(particles.begin(), particles.end(), [](const auto& a, const auto& b) { return a.part < b.part; });
        ASSERT_EQ(particles.size(), ages.size()) << rate;
        for (std::size_t i = 0; i < ages.size(); ++i) {
            EXPECT_NEAR(particles[i].part * 2, ages[i], 1e-4f) << rate;
            EXPECT_NEAR(particles[i].position.z, 3 * ages[i], 1e-3f) << rate;
            EXPECT_NEAR(particles[i].position.y, -ages[i] * ages[i], 1e-3f) << rate;
        }
    }
}

TEST_F(ParticleSystemTest, OneSeedGivesOnePictureAtAnyFrameRate) {
    std::vector<std::vector<ParticleSystem::Particle>> runs;
    for (const auto& [seed, rate] : {std::pair(5, 30), std::pair(5, 120), std::pair(6, 30), std::pair(0, 30)}) {
        ParticleSystem& system = AddSystem();
        system.Stop();
        system.seed = seed;
        system.shape.isOn = true;
        system.speed = {1, 2};
        system.rate = 9.5f;
        system.Play();
        RunFrames(rate, 1.0 / rate);
        runs.push_back(system.GetParticles());
        ASSERT_EQ(runs.back().size(), 9u);
    }
    for (int i = 0; i < 9; ++i) {
        EXPECT_LT(glm::distance(runs[0][i].position, runs[1][i].position), 1e-4f);
        EXPECT_NE(runs[0][i].position, runs[2][i].position);
        EXPECT_NE(runs[0][i].position, runs[3][i].position);
    }
}

TEST_F(ParticleSystemTest, PauseFreezesTheParticlesAndStopLetsThemDie) {
    ParticleSystem& system = AddSystem();
    system.rate = 10;
    system.life = {1, 1};
    system.speed = {1, 1};
    EXPECT_EQ(CountAfter(system, 21, 0.05), 10);
    system.Pause();
    const Vector3 place = system.GetParticles().front().position;
    EXPECT_EQ(CountAfter(system, 40, 0.05), 10);
    EXPECT_EQ(system.GetParticles().front().position, place);
    system.Play();
    EXPECT_EQ(CountAfter(system, 20, 0.05), 10);
    system.Pause();
    system.Stop();
    EXPECT_FALSE(system.IsPlaying());
    EXPECT_EQ(CountAfter(system, 10, 0.05), 5);
    EXPECT_EQ(CountAfter(system, 11, 0.05), 0);
}

TEST_F(ParticleSystemTest, PlayRestartsAFinishedSystemUnlessItWasPaused) {
    ParticleSystem& system = AddSystem();
    system.isLooping = false;
    system.duration = 0.2f;
    system.life = {0.1f, 0.1f};
    system.bursts = {{0, 3}};
    EXPECT_EQ(CountAfter(system, 1, 0.05), 3);
    EXPECT_TRUE(system.IsPlaying());
    EXPECT_EQ(CountAfter(system, 10, 0.05), 0);
    EXPECT_FALSE(system.IsPlaying());
    system.Pause();
    system.Play();
    EXPECT_EQ(CountAfter(system, 1, 0.05), 0);
    system.Simulate(0.05f);
    system.Play();
    EXPECT_EQ(CountAfter(system, 1, 0.05), 0);
    system.Play();
    EXPECT_EQ(CountAfter(system, 1, 0.05), 3);
}

TEST_F(ParticleSystemTest, SimulateMovesTheParticlesWhileTheGameIsPaused) {
    ParticleSystem& system = AddSystem();
    system.rate = 10;
    Clock::SetScale(0);
    EXPECT_EQ(CountAfter(system, 10, 0.1), 0);
    system.Simulate(0.55f);
    EXPECT_EQ(system.GetParticles().size(), 5u);
    Clock::SetScale(1);
    EXPECT_EQ(CountAfter(system, 10, 0.1), 5);    // it waits for `Play`
    system.Play();
    system.simulationSpeed = 0.5f;
    EXPECT_EQ(CountAfter(system, 10, 0.1), 10);
    Clock::SetScale(0);
    system.Simulate(1);
    EXPECT_EQ(system.GetParticles().size(), 15u);    // as fast as before
    Clock::SetScale(1);
}

TEST_F(ParticleSystemTest, AnObjectThatIsUsedAgainStartsClean) {
    ParticleSystem& system = AddSystem();
    system.rate = 10;
    system.isInWorld = true;
    RunFrames(11, 0.1);
    system.owner.SetActive(false);
    EXPECT_TRUE(system.GetParticles().empty());
    EXPECT_FALSE(system.GetBounds());
    system.GetTransform().SetPosition({100, 0, 0});
    system.owner.SetActive(true);
    EXPECT_EQ(CountAfter(system, 1, 0.35), 3);
    for (const ParticleSystem::Particle& particle : system.GetParticles()) EXPECT_EQ(particle.position.x, 100);
}

TEST_F(ParticleSystemTest, StartsFullEmitsAWholeLifetimeInTheFirstFrame) {
    ParticleSystem& system = AddSystem();
    system.startsFull = system.isInWorld = true;
    system.life = {2, 2};
    system.rate = 10;
    system.bursts = {};
    system.Stop();
    system.Clear();
    system.Play();
    system.GetTransform().SetPosition({100, 0, 0});    // code that creates an object moves it afterwards
    const int atOnce = CountAfter(system, 1, 0.001);
    EXPECT_NEAR(atOnce, 20, 1);
    for (const ParticleSystem::Particle& particle : system.GetParticles()) EXPECT_EQ(particle.position.x, 100);
    EXPECT_NEAR(CountAfter(system, 90, 1 / 30.0), atOnce, 1);
}

TEST_F(ParticleSystemTest, ParticlesInTheWorldStayWhereTheObjectWas) {
    for (const bool isInWorld : {false, true}) {
        ParticleSystem& system = AddSystem();
        system.isInWorld = isInWorld;
        system.rate = 10;
        RunFrames(1, 0.01);
        system.GetTransform().SetPosition({10, 0, 0});
        RunFrames(1, 1);    // it flew there in a straight line
        ASSERT_EQ(system.GetParticles().size(), 10u);
        for (int i = 0; i < 10; ++i)
            EXPECT_NEAR(system.GetParticles()[i].position.x, isInWorld ? 0.9f + static_cast<float>(i) : 0, 1e-3f);

        system.Pause();
        system.GetTransform().SetPosition({100, 0, 0});
        RunFrames(1, 1);
        const Bounds box = system.owner.AddComponent<ParticleSystemRenderer>()->GetBounds();
        EXPECT_EQ(box.center.x, 100);    // its bounds move with the object, so that it can become visible again
        EXPECT_GT(box.extents.x, isInWorld ? 99 : 0);
        system.Clear();
        system.Play();
        RunFrames(1, 1);
        ASSERT_EQ(system.GetParticles().size(), 10u);
        for (const ParticleSystem::Particle& particle : system.GetParticles())
            EXPECT_EQ(particle.position.x, isInWorld ? 100 : 0);    // none on the path that it moved along while it was paused
    }
}

TEST_F(ParticleSystemTest, ParticlesAreBornInsideTheEmissionShape) {
    ParticleSystem& system = AddSystem();
    const auto emit = [&](EmissionShape::Kind kind) {
        system.Stop();
        system.Clear();
        system.shape.kind = kind;
        system.bursts = {{0, 500}};
        system.speed = {1e-3f, 1e-3f};
        system.Play();
        system.Simulate(1e-3f);
        return system.GetParticles();
    };
    system.shape.isOn = true;
    system.shape.radius = 2;
    system.shape.angle = 30;
    system.shape.size = {2, 4, 6};
    for (const auto& particle : emit(EmissionShape::Kind::Sphere)) {
        EXPECT_LT(glm::length(particle.position), 2.001f);
        EXPECT_GT(glm::dot(particle.position, particle.velocity), 0);
    }
    for (const auto& particle : emit(EmissionShape::Kind::Cone)) {
        EXPECT_LT(glm::length(Vector2(particle.position)), 2.001f);
        EXPECT_LT(Angle(particle.velocity * 1e3f, forward), 30.1f);
    }
    for (const auto& particle : emit(EmissionShape::Kind::Box)) {
        EXPECT_TRUE(glm::all(glm::lessThan(glm::abs(particle.position), Vector3(1.001f, 2.001f, 3.001f))));
        EXPECT_EQ(Normalized(particle.velocity * 1e3f), forward);
    }

    EXPECT_TRUE(emit(EmissionShape::Kind::Mesh).empty());
    system.shape.isOn = false;    // while its mesh is loading
    EXPECT_TRUE(emit(EmissionShape::Kind::Mesh).empty());
    system.shape.isOn = true;
    system.shape.mesh = Mesh::Cube();
    const auto onCube = emit(EmissionShape::Kind::Mesh);
    EXPECT_EQ(onCube.size(), 500u);
    for (const auto& particle : onCube) {
        const Vector3 place = glm::abs(particle.position);
        EXPECT_NEAR(std::max({place.x, place.y, place.z}), 0.5f, 1e-4f);
        EXPECT_NEAR(glm::dot(particle.position, Normalized(particle.velocity * 1e3f)), 0.5f, 1e-4f);
    }
}

TEST_F(ParticleSystemTest, TheCullingModeDecidesWhetherUnseenParticlesMove) {
    Camera& camera = AddCamera();
    struct Case {
        ParticleCulling mode;
        bool isLooping, movesUnseen;
    };
    for (const Case& item : {Case{ParticleCulling::Automatic, true, false}, Case{ParticleCulling::Automatic, false, true},
                             Case{ParticleCulling::Pause, false, false}, Case{ParticleCulling::Always, true, true}}) {
        ParticleSystem& system = AddSystem();
        system.owner.AddComponent<ParticleSystemRenderer>()->SetMaterial(Paint(red));
        system.GetTransform().SetPosition({0, 0, 5});
        system.cullingMode = item.mode;
        system.isLooping = item.isLooping;
        system.duration = 1000;
        system.rate = 10;
        system.life = {0.5f, 0.5f};
        const auto moves = [&] {
            const unsigned before = system.GetVersion();
            for (int i = 0; i < 3; ++i) {
                RunFrames(1, 0.1);
                Graphics::Render();
            }
            return system.GetVersion() != before;
        };
        camera.GetTransform().SetForward(forward);
        EXPECT_TRUE(moves());
        camera.GetTransform().SetForward(-forward);
        for (int i = 0; i < 3; ++i) moves();    // a looping system runs until it is full
        EXPECT_EQ(moves(), item.movesUnseen) << static_cast<int>(item.mode);
        camera.GetTransform().SetForward(forward);
        EXPECT_TRUE(moves());
        Destroy(&system.owner);
        FinishDestroys();
    }
}

TEST_F(ParticleSystemTest, ParticlesBornLargeStayInTheBoundsWhenTheirObjectShrinks) {
    ParticleSystem& system = AddSystem();
    system.isInWorld = true;
    system.bursts = {{0, 1}};
    system.size = {2, 2};
    auto& renderer = *system.owner.AddComponent<ParticleSystemRenderer>();
    for (const float scale : {3.0f, 0.1f}) {
        system.GetTransform().SetLocalScale(Vector3(scale));
        RunFrames(1, 0.1);
        EXPECT_GE(renderer.GetBounds().extents.x, 3) << scale;
    }
}

TEST_F(ParticleSystemTest, InvalidNumbersAffectOnlyTheirOwnSystem) {
    AddCamera();
    for (const float bad : {0.0f, -1.0f, huge, -huge, endless, noNumber}) {
        for (int field = 0; field < 13; ++field) {
            ParticleSystem& system = AddSystem();
            auto& renderer = *system.owner.AddComponent<ParticleSystemRenderer>();
            renderer.SetMaterial(Paint(red));
            system.maxParticles = 500;
            system.rate = 100;
            system.life = {0.5f, 1};
            system.speed = {1, 2};
            system.gravity = 1;
            system.shape.isOn = true;
            system.bursts = {{0, 10}};
            float* const fields[] = {&system.duration,      &system.delay,   &system.rate,    &system.simulationSpeed,
                                     &system.life.x,        &system.life.y,  &system.speed.x, &system.size.y,
                                     &system.turn.x,        &system.gravity, &system.color.r, &system.shape.radius,
                                     &system.bursts[0].time};
            *fields[field] = bad;
            for (const float seconds : {0.1f, 3600.0f, 0.1f}) {
                system.Simulate(seconds);
                system.Play();
                EXPECT_LE(system.GetParticles().size(), 500u);
                const Bounds& box = renderer.GetBounds();
                EXPECT_FALSE(std::isnan(box.center.x + box.extents.x)) << field << " " << bad;
            }
            Graphics::Render();
            Destroy(&system.owner);
            FinishDestroys();
        }
    }
    ParticleSystem& system = AddSystem();
    system.sheetColumns = system.sheetRows = 0;
    system.sizeOverLife.keys = {};
    system.bursts = {{0, std::numeric_limits<int>::max()}, {0, -1}};
    for (const int most : {std::numeric_limits<int>::max(), 0, -5}) {
        system.Stop();
        system.Clear();
        system.Play();
        system.maxParticles = most;
        system.Simulate(0.1f);
        EXPECT_EQ(system.GetParticles().size(), most > 0 ? 100000u : 0u);
    }
}

TEST_F(ParticleSystemTest, BadTrailsAndMissingMaterialsAreNotDrawn) {
    AddCamera();
    for (const float bad : {0.0f, -1.0f, endless, noNumber}) {
        for (int field = 0; field < 3; ++field) {
            SceneObject& object = SceneObject::Create("Comet");
            TrailRenderer& trail = *object.AddComponent<TrailRenderer>();
            trail.materials = {nullptr, Paint(red), Material::Create(nullptr)};
            *std::array{&trail.time, &trail.leastDistance, &trail.startWidth}[field] = bad;
            for (int i = 0; i < 3; ++i) {
                object.GetTransform().SetPosition({static_cast<float>(i), 0, 5});
                RunFrames(1, i == 1 ? 3600 : 0.1);
                Graphics::Render();
            }
            Destroy(&object);
            FinishDestroys();
        }
    }
    TrailRenderer& trail = *SceneObject::Create("Comet").AddComponent<TrailRenderer>();
    trail.SetMaterial(Paint(red));
    trail.time = endless;
    trail.leastDistance = 0;
    for (int i = 0; i < 3000; ++i) RunFrames(1, 0.1);    // until it drops its oldest points
    const int before = CountAllocations();
    for (int i = 0; i < 3000; ++i) RunFrames(1, 0.1);
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(ParticleSystemTest, ASteadyFrameAllocatesNothing) {
    AddCamera();
    ParticleSystem& system = AddSystem();
    system.owner.AddComponent<ParticleSystemRenderer>()->SetMaterial(Paint(red));
    TrailRenderer& trail = *system.owner.AddComponent<TrailRenderer>();
    trail.SetMaterial(Paint(red));
    trail.time = 0.5f;
    system.GetTransform().SetPosition({0, 0, 5});
    system.rate = 300;
    system.life = {0.1f, 0.2f};
    const auto frame = [&] {
        system.GetTransform().Translate({0.1f * (Clock::FrameCount() % 2 ? 1.0f : -1.0f), 0, 0});
        RunFrames(1, 0.02);
        Graphics::Render();
    };
    for (int i = 0; i < 100; ++i) frame();
    const int before = CountAllocations();
    for (int i = 0; i < 100; ++i) frame();
    EXPECT_EQ(CountAllocations(), before);
}

}    // namespace
}    // namespace engine
