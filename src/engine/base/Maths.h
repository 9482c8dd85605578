#pragma once

#define GLM_FORCE_CTOR_INIT
#define GLM_FORCE_XYZW_ONLY
#include <array>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <optional>

namespace engine {

// World space is left-handed: x right, y up, z forward. Angles are in degrees. Matrices are column-major and clip space is -1 to
// 1 on each axis, as in OpenGL.
using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix4 = glm::mat4;

inline constexpr float pi = 3.14159265358979f;
inline constexpr float degreesToRadians = pi / 180.0f;

inline const Vector3 up{0, 1, 0};
inline const Vector3 forward{0, 0, 1};
inline const Vector3 right{1, 0, 0};
inline const Quaternion noRotation{1, 0, 0, 0};    // w first

/// Rotates about z, then x, then y. A positive pitch looks down.
Quaternion FromEuler(Vector3 degrees);
/// 0 to 360 on each axis. When looking straight up or down, roll is 0 and the remaining turn is returned as yaw.
Vector3 ToEuler(Quaternion rotation);
/// Looks along `direction`. A zero vector returns no rotation.
Quaternion LookRotation(Vector3 direction, Vector3 upwards = up);
Quaternion FromToRotation(Vector3 from, Vector3 to);
Quaternion AngleAxis(float degrees, Vector3 axis);
/// In degrees; 0 if the two are nearly equal.
float Angle(Quaternion a, Quaternion b);
float Angle(Vector3 a, Vector3 b);

float Clamp01(float value);
float Lerp(float a, float b, float part);    // here and below, `part` is clamped to 0 to 1
Vector3 Lerp(Vector3 a, Vector3 b, float part);
Quaternion Slerp(Quaternion a, Quaternion b, float part);
/// Moves along the arc between two directions and interpolates the lengths linearly. Equal directions and zero vectors are
/// interpolated linearly.
Vector3 Slerp(Vector3 a, Vector3 b, float part);

/// Returns a zero vector if the length is nearly 0.
Vector3 Normalized(Vector3 vector);
Vector2 Normalized(Vector2 vector);
Vector3 MoveTowards(Vector3 from, Vector3 to, float longestStep);
Vector3 Project(Vector3 vector, Vector3 onto);
/// Whether two vectors are equal, apart from rounding errors.
template <class Vector>
bool IsSame(const Vector& a, const Vector& b) {
    const Vector way = a - b;
    return glm::dot(way, way) < 1e-10f;
}
/// False if a component is infinite or NaN, or so large that the length would be infinite.
bool IsFinite(Vector3 vector);
/// To the nearest integer, halves to the even one.
int RoundToInt(float value);
/// Rounds towards zero and clamps to the range of int; NaN returns 0.
int TruncateToInt(double value);

Matrix4 Pose(Vector3 position, Quaternion rotation, Vector3 scale);
Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);
/// The camera looks along -z in view space.
Matrix4 ViewMatrix(Vector3 position, Quaternion rotation);
/// Whether the matrix mirrors, that is, changes between left-handed and right-handed.
bool IsMirrored(const Matrix4& matrix);
Vector3 TransformPoint(const Matrix4& matrix, Vector3 point);    // divides by w
Vector3 TransformVector(const Matrix4& matrix, Vector3 vector);

struct Rectangle {
    float x = 0, y = 0, width = 0, height = 0;

    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vector2 Position() const { return {x, y}; }
    Vector2 Size() const { return {width, height}; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vector2 point) const { return point.x >= x && point.x < Right() && point.y >= y && point.y < Top(); }
    bool Overlaps(const Rectangle& other) const {
        return other.x < Right() && x < other.Right() && other.y < Top() && y < other.Top();
    }
    friend bool operator==(const Rectangle&, const Rectangle&) = default;
};

struct RectangleOffset {
    int left = 0, right = 0, top = 0, bottom = 0;
    friend bool operator==(const RectangleOffset&, const RectangleOffset&) = default;
};

/// An axis-aligned box.
struct Bounds {
    Vector3 center, extents;

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2.0f; }
    static Bounds FromMinMax(Vector3 low, Vector3 high) { return {(low + high) * 0.5f, (high - low) * 0.5f}; }
    void Include(Vector3 point);
    void Include(const Bounds& other);
    /// The axis-aligned box around this one after a transformation.
    Bounds Transformed(const Matrix4& matrix) const;
    friend bool operator==(const Bounds&, const Bounds&) = default;
};

struct Ray {
    Vector3 origin, direction;
    Vector3 At(float distance) const { return origin + direction * distance; }
};

/// A point is inside when dot(normal, point) + distance is 0 or more.
struct Plane {
    Vector3 normal;
    float distance = 0;

    float DistanceTo(Vector3 point) const { return glm::dot(normal, point) + distance; }
    /// The distance along the ray at which it hits the plane; nothing if it misses.
    std::optional<float> Hit(const Ray& ray) const;
};

/// Left, right, bottom, top, near, far, with normals pointing inwards.
using FrustumPlanes = std::array<Plane, 6>;
FrustumPlanes PlanesOf(const Matrix4& viewProjection);
bool IsInside(const FrustumPlanes& planes, const Bounds& bounds);

/// A set of layers: bit n stands for layer n.
struct LayerMask {
    std::int32_t value = -1;
    bool Has(int layer) const { return (static_cast<std::uint32_t>(value) >> layer & 1u) != 0; }
    friend bool operator==(const LayerMask&, const LayerMask&) = default;
};

}    // namespace engine
