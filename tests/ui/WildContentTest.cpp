// Content writes into the fields of components without calling setters.
#include <random>

#include "support/CapturedLog.h"
#include "ui/TemplateFixture.h"

namespace client {
namespace {

class WildContentTest : public TemplateFixture {
protected:
    /// A picture and a text below an object with this component. Null if a field rejects its value.
    static Ref<SceneObject> ReadScreen(const TypeInfo& type, const Json& fields) {
        Json component = {{"type", type.name}};
        component.update(fields);
        const Json screen = {{"name", "wild"},
                             {"components", {{{"type", "RectTransform"}}, {{"type", "Image"}}, component}},
                             {"children",
                              {{{"name", "picture"}, {"components", {{{"type", "Image"}}}}},
                               {{"name", "words"}, {"components", {{{"type", "Text"}, {"text", "a <b>b</b>"}}}}}}}};
        try {
            return Read(screen.dump());
        } catch (const std::exception&) {
            return nullptr;
        }
    }
};

/// "--gtest_repeat=N --gtest_shuffle" tries other values each time.
TEST_F(WildContentTest, AScreenSurvivesAnyFieldValues) {
    const Json values[] = {0,     1,          2,      -1,         0.3,          1e30,
                           -1e30, 2147483647, {0, 0}, {-1, 1e30}, {0, 0, 0, 0}, {1000000, -1, 1000000, 5}};
    std::mt19937 dice(GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 1);
    const CapturedLog log;    // many components log that something is missing
    int tried = 0;
    for (const TypeInfo* type : TypeInfo::All()) {
        if (!type->Is(TypeOf<UIBehaviour>()) || !type->create) continue;
        std::map<std::string, std::vector<Json>> choices;
        for (const TypeInfo* owner = type; owner; owner = owner->base)
            for (const FieldInfo& field : owner->fields)
                for (const Json& value : values)
                    if (ReadScreen(*type, {{field.name, value}})) choices[field.name].push_back(value);
        for (int round = 0; !choices.empty() && round < 10; ++round) {
            Json fields = Json::object();
            for (const auto& [name, suitable] : choices)
                if (dice() % 2 == 0) fields[name] = suitable[dice() % suitable.size()];
            const Ref<SceneObject> pattern = ReadScreen(*type, fields);
            if (!pattern) continue;
            const Ref<SceneObject> screen = &Clone(*pattern, &canvas->owner);
            RunFrames(2);
            DestroyNow(screen);
            FinishDestroys();
            ++tried;
        }
    }
    EXPECT_GT(tried, 300);
}

}    // namespace
}    // namespace client
