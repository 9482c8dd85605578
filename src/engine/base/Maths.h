#pragma once

#define GLM_FORCE_CTOR_INIT
#define GLM_FORCE_XYZW_ONLY
#include <array>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <optional>

namespace engine {

// The world is left-handed: x right, y up, z forward. Angles are degrees. Matrices are column-major, as OpenGL
// takes them; clip space is OpenGL's, -1 to 1 on each axis.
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

/// Turns about z, then x, then y. A positive pitch looks down.
Quaternion FromEuler(Vector3 degrees);
/// 0 to 360 on each axis. Looking straight up or down, all remaining turn comes out as yaw.
Vector3 ToEuler(Quaternion rotation);
/// Looks along `direction`; no direction gives no rotation.
Quaternion LookRotation(Vector3 direction, Vector3 upwards = up);
Quaternion FromToRotation(Vector3 from, Vector3 to);
Quaternion AngleAxis(float degrees, Vector3 axis);
/// In degrees; 0 when the two hardly differ.
float Angle(Quaternion a, Quaternion b);
float Angle(Vector3 a, Vector3 b);

float Clamp01(float value);
float Lerp(float a, float b, float part);    // `part` is held between 0 and 1, here and below
Vector3 Lerp(Vector3 a, Vector3 b, float part);
Quaternion Slerp(Quaternion a, Quaternion b, float part);
/// Along the arc between two directions, lengths linear; a straight line when they are parallel or one is zero.
Vector3 Slerp(Vector3 a, Vector3 b, float part);

/// Nothing for a vector that has no length to speak of.
Vector3 Normalized(Vector3 vector);
Vector2 Normalized(Vector2 vector);
Vector3 MoveTowards(Vector3 from, Vector3 to, float longestStep);
Vector3 Project(Vector3 vector, Vector3 onto);
/// As far as rounding lets one tell.
template <class Vector>
bool IsSame(const Vector& a, const Vector& b) {
    const Vector way = a - b;
    return glm::dot(way, way) < 1e-10f;
}
/// False when a part is infinite or no number, or so large that the length would be.
bool IsFinite(Vector3 vector);
/// To the nearest whole number, halves to the even one.
int RoundToInt(float value);
/// Towards zero, held inside the range of int; not a number gives 0.
int TruncateToInt(double value);

Matrix4 Pose(Vector3 position, Quaternion rotation, Vector3 scale);
Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);
/// The camera looks along -z of its own space.
Matrix4 ViewMatrix(Vector3 position, Quaternion rotation);
/// Whether it turns left hands into right ones.
bool IsMirrored(const Matrix4& matrix);
Vector3 TransformPoint(const Matrix4& matrix, Vector3 point);    // with the division by w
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

/// A box along the world's axes.
struct Bounds {
    Vector3 center, extents;

    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2.0f; }
    static Bounds FromMinMax(Vector3 low, Vector3 high) { return {(low + high) * 0.5f, (high - low) * 0.5f}; }
    void Include(Vector3 point);
    void Include(const Bounds& other);
    /// The box around this one after a transformation.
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
    /// How far along the ray the plane is hit; nothing when the ray misses it.
    std::optional<float> Hit(const Ray& ray) const;
};

/// Left, right, bottom, top, near, far, with the normals inward.
using FrustumPlanes = std::array<Plane, 6>;
FrustumPlanes PlanesOf(const Matrix4& viewProjection);
bool IsInside(const FrustumPlanes& planes, const Bounds& bounds);

/// The layers that somebody looks at: bit n stands for layer n.
struct LayerMask {
    std::int32_t value = -1;
    bool Has(int layer) const { return (static_cast<std::uint32_t>(value) >> layer & 1u) != 0; }
    friend bool operator==(const LayerMask&, const LayerMask&) = default;
};

}    // namespace engine
