// Content and scripts may set any value.
#include <cmath>

#include "ui/effects/EffectFixture.h"
#include "ui/effects/materials/UIMaterialEffect.h"

namespace client {
namespace {

using WildSettingsTest = EffectFixture;

template <class T, class Make>
bool TryAs(const FieldInfo& field, void* object, float number, Make make) {
    // The type must match exactly, because the next statement writes a T straight into the object
    // at the offset. For another type nothing is written, and `make` is not called.
    if (field.value != &ValueTypeOf<T>()) return false;
    *reinterpret_cast<T*>(static_cast<char*>(object) + field.offset) = make(number);
    return true;
}

bool Set(const FieldInfo& field, void* object, float number) {
    // Stops at the first type that fits; a type not listed here gives false and leaves the object
    // as it was. A Vector2 gets the number only in x, and a Color keeps its blue at 1. Integers go
    // through TruncateToInt, since a plain cast of infinity or NaN is undefined in C++.
    return TryAs<float>(field, object, number, [](float n) { return n; }) ||
           TryAs<Vector2>(field, object, number, [](float n) { return Vector2(n, 1); }) ||
           TryAs<Color>(field, object, number,
                        [](float n) {
                            return Color{n, n, 1, n};
                        }) ||
           TryAs<std::int32_t>(field, object, number, [](float n) { return TruncateToInt(n); }) ||
           TryAs<std::vector<std::int32_t>>(field, object, number, [](float n) { return std::vector(2, TruncateToInt(n)); });
}

TEST_F(WildSettingsTest, NoSettingMovesAVertexToInfinity) {
    constexpr float infinity = std::numeric_limits<float>::infinity(), none = std::numeric_limits<float>::quiet_NaN();
    int tried = 0;
    for (const char* name :
         {"UIGradient", "UISkew", "UIImageMirror", "UICurvedText", "UICylinderText", "UIOuterBevel", "UIDepthEffect",
          "UIInnerBevel", "UIOverlayTexture", "UITextExpand", "UILetterSpacing", "VirticalText", "TextSpacing", "UIBlur"}) {
        const TypeInfo& type = FindType(name);
        for (const FieldInfo& field : type.fields) {
            for (const bool isText : {true, false}) {
                if (!isText && std::count(type.needs.begin(), type.needs.end(), &TypeOf<Text>())) continue;
                // A width of 0 must not cause a division by 0.
                for (const float width : {200.0f, 0.0f}) {
                    // Each field and width gets a new object, so only one setting is wild at a
                    // time and the others keep their defaults.
                    SceneObject& object = isText ? AddText({0, 0, width, 60}, "ab<i>c</i>\n\nd<b>").owner
                                                 : AddImage(Add("picture", {0, 0, width, 60})).owner;
                    object.AddComponent<Outline>();
                    Component* effect = object.AddComponent(type);
                    for (const float number : {0.0f, -1.0f, -0.3f, 1e-30f, 1e30f, -infinity, infinity, none}) {
                        // A field whose type Set does not know fails at the first number, so the
                        // other numbers are skipped.
                        if (!Set(field, effect, number)) break;
                        ++tried;
                        object.SetActive(false);
                        object.SetActive(true);
                        for (const UIVertex& corner : CornersOf(*effect)) {
                            const Vector3& place = corner.position;
                            // One sum tests six numbers: an infinity or NaN in any of them cannot
                            // be cancelled by the others, as even opposite infinities add up to
                            // NaN.
                            ASSERT_TRUE(std::isfinite(place.x + place.y + place.z + corner.uv0.x + corner.uv1.x + corner.uv1.y))
                                << name << "." << field.name << " = " << number;
                        }
                    }
                    DestroyNow(&object);
                }
            }
        }
    }
    // Without this the test would also pass if Set found no field to write to.
    EXPECT_GT(tried, 500);

    Text& text = AddText({0, 0, 200, 60}, "ab");
    auto& material = *text.owner.AddComponent<UIMaterialEffect>();
    for (const float number : {-1.0f, 1e30f, infinity, none}) {
        material.SetMaterialKey({.BlurDistance = number, .EnableInnerBevel = true, .HighlightOffset{number, number}});
        // Comparisons with NaN are false, so a corner at NaN fails here just like one that is too
        // far away.
        for (const UIVertex& corner : CornersOf(text)) ASSERT_LT(std::abs(corner.position.x), 1000) << number;
    }
}

}    // namespace
}    // namespace client
