#include "engine/base/Curve.h"
#include "engine/lua/Integers.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"

namespace engine {
namespace {

template <class V>
std::string VectorText(const V& vector) {
    std::string text = "(";
    for (int i = 0; i < vector.length(); ++i) text += (i ? ", " : "") + ToText(vector[i]);
    return text + ")";
}

template <class V>
void DescribeVector(Description<V>& vector) {
    vector.Operator("__add", [](const V& a, const V& b) { return a + b; })
        .Operator("__sub", [](const V& a, const V& b) { return a - b; })
        .Operator("__mul", [](const V& a, float factor) { return a * factor; })
        .Operator("__mul", [](float factor, const V& a) { return a * factor; })
        .Operator("__div", [](const V& a, float divisor) { return a / divisor; })
        .Operator("__unm", [](const V& a, const V&) { return a * -1.0f; })    // GLM's minus loses the sign of zeros in a Vector4
        .Operator("__eq", [](const V& a, const V& b) { return a == b; })
        .Operator("__tostring", &VectorText<V>)
        .Property("magnitude", [](const V& self) { return glm::length(self); })
        .Static("Dot", [](const V& a, const V& b) { return glm::dot(a, b); })
        .Static("Distance", [](const V& a, const V& b) { return glm::distance(a, b); })
        .Static("Lerp", [](const V& a, const V& b, float part) { return a + (b - a) * Clamp01(part); });
}

/// Scripts read and write the components as described in "engine/lua/Vectors.cpp".
void DescribeVectors() {
    Description<Vector2> vector2("Vector2");
    vector2.Constructor([](float x, float y) { return Vector2(x, y); }, 0.0f, 0.0f)
        .Property("normalized", [](const Vector2& self) { return Normalized(self); });
    DescribeVector(vector2);

    Description<Vector3> vector3("Vector3");
    vector3.Constructor([](float x, float y, float z) { return Vector3(x, y, z); }, 0.0f, 0.0f, 0.0f)
        .Property("normalized", [](const Vector3& self) { return Normalized(self); })
        .Static("Cross", [](const Vector3& a, const Vector3& b) { return glm::cross(a, b); })
        .Static("Angle", [](const Vector3& a, const Vector3& b) { return Angle(a, b); })
        .Static("MoveTowards", &MoveTowards);
    DescribeVector(vector3);

    Description<Vector4> vector4("Vector4");
    vector4.Constructor([](float x, float y, float z, float w) { return Vector4(x, y, z, w); }, 0.0f, 0.0f, 0.0f, 0.0f);
    DescribeVector(vector4);

    Description<Quaternion>("Quaternion")
        .Constructor([](float x, float y, float z, float w) { return Quaternion(w, x, y, z); }, 0.0f, 0.0f, 0.0f, 1.0f)
        .Property("eulerAngles", [](const Quaternion& self) { return ToEuler(self); })
        .Static("Euler",
                [](float x, float y, float z) {
                    return FromEuler({x, y, z});
                })
        .Static("LookRotation", &LookRotation, up)
        .Static("AngleAxis", &AngleAxis)
        .Static("Slerp", [](const Quaternion& a, const Quaternion& b, float part) { return Slerp(a, b, part); })
        .Static("Angle", [](const Quaternion& a, const Quaternion& b) { return Angle(a, b); })
        .Operator("__mul", [](const Quaternion& a, const Quaternion& b) { return a * b; })
        .Operator("__mul", [](const Quaternion& a, const Vector3& b) { return a * b; })
        .Operator("__eq", [](const Quaternion& a, const Quaternion& b) { return a == b; })
        .Operator("__tostring", [](const Quaternion& a) { return VectorText(Vector4(a.x, a.y, a.z, a.w)); });

    Description<Color>("Color")
        .Constructor(
            [](float r, float g, float b, float a) {
                return Color{r, g, b, a};
            },
            0.0f, 0.0f, 0.0f, 1.0f)
        .Static("Lerp", &Color::Mix)
        .Operator("__mul", [](const Color& a, float factor) { return a * factor; })
        .Operator("__eq", [](const Color& a, const Color& b) { return a == b; })
        .Operator("__tostring", [](const Color& a) { return VectorText(a.ToVector()); });
}

void DescribeRecords() {
    Description<Rectangle>("Rectangle")
        .Constructor(
            [](float x, float y, float width, float height) {
                return Rectangle{x, y, width, height};
            },
            0.0f, 0.0f, 0.0f, 0.0f)
        .Variable("x", &Rectangle::x)
        .Variable("y", &Rectangle::y)
        .Variable("width", &Rectangle::width)
        .Variable("height", &Rectangle::height)
        .Property("center", &Rectangle::Center)
        .Method("Contains", &Rectangle::Contains)
        .Operator("__eq", [](const Rectangle& a, const Rectangle& b) { return a == b; });

    Description<RectangleOffset>("RectangleOffset")
        .Constructor(
            [](int left, int right, int top, int bottom) {
                return RectangleOffset{left, right, top, bottom};
            },
            0, 0, 0, 0)
        .Variable("left", &RectangleOffset::left)
        .Variable("right", &RectangleOffset::right)
        .Variable("top", &RectangleOffset::top)
        .Variable("bottom", &RectangleOffset::bottom);

    Description<Bounds>("Bounds")
        .Constructor([](const Vector3& center, const Vector3& size) {
            return Bounds{center, size * 0.5f};
        })
        .Variable("center", &Bounds::center)
        .Variable("extents", &Bounds::extents)
        .Property("size", &Bounds::Size)
        .Property("min", &Bounds::Min)
        .Property("max", &Bounds::Max);

    Description<Ray>("Ray")
        .Constructor([](const Vector3& origin, const Vector3& direction) {
            return Ray{origin, Normalized(direction)};
        })
        .Variable("origin", &Ray::origin)
        .Variable("direction", &Ray::direction)
        .Method("GetPoint", &Ray::At);

    Description<LayerMask>("LayerMask")
        .Constructor([](int value) { return LayerMask{value}; })
        .Variable("value", &LayerMask::value);

    Description<Curve>("Curve").Method("Evaluate", &Curve::At);
    Description<Gradient>("Gradient").Method("Evaluate", &Gradient::At);
}

}    // namespace

const TypeInfo& FindType(std::string_view name) {
    if (const TypeInfo* type = TypeInfo::Find(name)) return *type;
    throw std::runtime_error("There is no class " + std::string(name) + TypeInfo::ExplainName(name));
}

void DescribeObjects() {
    Description<Object>("Object")
        .Field("name", &Object::name)
        .Method("GetInstanceID", &Object::GetId)
        .Static("Destroy", [](Object* object) { Destroy(object); })
        .Static("DestroyImmediate", [](Object* object) { DestroyNow(object); });
    Component::Describe();
    SceneObject::Describe();
    Transform::Describe();
    DescribeVectors();
    DescribeRecords();
    lua::DescribeIntegers();
}

}    // namespace engine
