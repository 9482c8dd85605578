#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdio>

#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/object/Describe.h"
#include "engine/object/Scene.h"

namespace engine {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

class DescriptionTest : public testing::Test {
protected:
    DescriptionTest() { DescribeObjects(); }
    ~DescriptionTest() override { Scene::Clear(); }
};

// Two records that contain lists of each other. Only one of them has the reference.
struct Limb;
struct Joint {
    std::vector<Limb> limbs;
    Ref<SceneObject> bone;
};
struct Limb {
    std::vector<Joint> joints;
};
struct Ballast : Component {};
struct Rig : Component {
    std::map<std::string, Limb> limbs;
};
struct HorseRig : Rig {};
struct BirdRig : Rig {};

TEST_F(DescriptionTest, TheOrderOfDescriptionsDoesNotMatter) {
    Description<HorseRig>("HorseRig").Base<Rig>();
    Description<BirdRig>("BirdRig").Base<Rig>().FrameOrder(0);
    Description<Rig>("Rig").Base<Component>().Stored("limbs", &Rig::limbs).Needs<Ballast>().FrameOrder(100).OnePerObject();
    Description<Ballast>("Ballast").Base<Component>();
    Description<Limb>("Limb").Stored("joints", &Limb::joints);
    SceneObject& horse = SceneObject::Create("horse");
    HorseRig& rig = *horse.AddComponent<HorseRig>();
    Clone(horse);    // what is cached now must not outlast the next description
    Description<Joint>("Joint").Stored("limbs", &Joint::limbs).Stored("bone", &Joint::bone);
    EXPECT_TRUE(HasReferences(TypeOf<Joint>()));

    rig.limbs["leg"].joints.push_back({.bone = &SceneObject::Create("knee", &horse)});
    SceneObject& copy = Clone(horse);
    EXPECT_EQ(copy.GetComponent<HorseRig>()->limbs.at("leg").joints.at(0).bone.Get(), copy.Find("knee"));

    EXPECT_TRUE(horse.GetComponent<Ballast>());
    EXPECT_FALSE(horse.AddComponent<HorseRig>());
    EXPECT_FALSE(horse.AddComponent<BirdRig>());
    EXPECT_EQ(TypeOf<HorseRig>().GetFrameOrder(), 100);
    EXPECT_EQ(TypeOf<BirdRig>().GetFrameOrder(), 0);
}

template <int>
struct Namesake {
    int one = 0, other = 0;
};

TEST_F(DescriptionTest, AFullNameBeatsAShortOneAndAnAmbiguousOneIsAnError) {
    static bool isRepeated = false;
    if (std::exchange(isRepeated, true)) GTEST_SKIP() << "descriptions stay until the process ends";
    Description<Namesake<0>>("Widgets.Marker");
    EXPECT_EQ(&FindType("Marker"), &TypeOf<Namesake<0>>());
    Description<Namesake<1>>("Maps.Marker");
    EXPECT_THAT([] { FindType("Marker"); }, ThrowsMessage<std::runtime_error>(HasSubstr("Maps.Marker or Widgets.Marker")));
    Description<Namesake<2>>("Marker");
    EXPECT_EQ(&FindType("Marker"), &TypeOf<Namesake<2>>());
    EXPECT_EQ(&FindType("Maps.Marker"), &TypeOf<Namesake<1>>());
}

struct Forgotten : Component {};

TEST_F(DescriptionTest, MistakesThatOnlyShowAtRunTimeAreToldByName) {
    static bool isRepeated = false;
    if (std::exchange(isRepeated, true)) GTEST_SKIP() << "descriptions stay until the process ends";
    using Twice = Namesake<3>;
    EXPECT_THAT([] { Description<Twice>("Twice").Stored("size", &Twice::one).Stored("size", &Twice::other); },
                ThrowsMessage<std::logic_error>(HasSubstr("Twice has two fields named size")));
    EXPECT_THAT([] { Description<Namesake<4>>("Transform"); }, ThrowsMessage<std::logic_error>(HasSubstr("Transform")));
    Description<Namesake<5>>("Screens.Door");
    Description<Namesake<5>>("Screens.Door");
    EXPECT_THAT([] { Description<Namesake<5>>("Door"); },
                ThrowsMessage<std::logic_error>(HasSubstr("as Screens.Door and as Door")));
    EXPECT_THAT([] { SceneObject::Create("thing").AddComponent<Forgotten>(); },
                ThrowsMessage<std::logic_error>(HasSubstr("Forgotten is no component")));
}

TEST_F(DescriptionTest, TheCompilerExplainsAWrongMemberInOneSentence) {
    const std::pair<std::string, const char*> cases[] = {
        {R"(Field("a", &Thing::ids))", "can't hold a field of this type"},
        {R"(Field("a", &Thing::perhaps))", "can't hold a field of this type"},
        {R"(Stored("a", &Thing::corners))", "can't hold a field of this type"},
        {R"(Field("a", &Thing::pointer))", "can't hold a field of this type"},
        {R"(Stored("a", &Thing::pointers))", "can't hold a field of this type"},
        {R"(Stored("a", &Thing::switches))", "can't hold a field of this type"},
        {R"(Field("a", &Thing::callback))", "can't hold a field of this type"},
        {R"(Field("a", &Thing::Jump))", "A field is a data member of the class"},
        {R"(Variable("a", &Color::r))", "A field is a data member of the class"},
        {R"(Method("a", &Thing::speed))", "A function is expected here"},
        {R"(Method("a", [](auto& self) {}))", "A function is expected here"},
        {R"(Method("a", [] {}))", "take the object first"},
        {R"(Method("a", [](float height) {}))", "take the object first"},
        {R"(Method("a", &Thing::Jump, 1.0f, 2.0f))", "more defaults than"},
        {R"(Static("a", &Thing::Jump))", "give a plain function"},
        {R"(Property("a", &Thing::Jump))", "A getter takes no argument"},
        {R"(Field("a", &Thing::speed, [](Thing&) {}))", "A setter takes exactly one"},
    };
    std::string source = R"(
        #include <optional>
        #include <set>
        #include "engine/object/Describe.h"
        using namespace engine;
        struct Thing : Component {
            void Jump(float height);
            float speed;
            std::set<int> ids;
            std::optional<int> perhaps;
            std::array<Vector3, 4> corners;
            SceneObject* pointer;
            std::vector<SceneObject*> pointers;
            std::vector<bool> switches;
            Callback<void()> callback;
        };
    )";
    // The compiler reports the errors in its own order.
    std::vector<testing::Matcher<std::string>> expected;
    for (const auto& [call, sentence] : cases) {
        source += Format("void Case{0}(Description<Thing> thing) {{ thing.{1}; }}\n", expected.size(), call);
        expected.push_back(HasSubstr(sentence));
    }
    const Path file = std::filesystem::temp_directory_path() / "wrong.cpp", log = file.parent_path() / "wrong.log";
    WriteFile(file, source);
    EXPECT_NE(std::system(Format("LC_ALL=C " CHECK_SYNTAX " '{0}' 2>'{1}'", file.string(), log.string()).c_str()), 0);
    std::vector<std::string> errors = Split(ReadFile(log).value(), '\n');
    std::erase_if(errors, [](const std::string& line) { return line.find(" error: ") == std::string::npos; });
    EXPECT_THAT(errors, testing::UnorderedElementsAreArray(expected));
}

}    // namespace
}    // namespace engine
