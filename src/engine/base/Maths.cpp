/*
 * Builds rotations, matrices, interpolation and visibility tests on GLM. `Normalized` turns
 * vectors that are too short into zero, and the rotation functions test for that and return
 * `noRotation` instead of dividing by zero. `ViewMatrix` flips z, which takes the left-handed
 * world to the right-handed view space that both projections expect. For culling, `PlanesOf` takes
 * the planes out of a combined matrix and `IsInside` tests boxes against them.
 */
#include "engine/base/Maths.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include <glm/gtc/matrix_transform.hpp>

namespace engine {

// A quaternion holds the cosine and sine of half the angle: a yaw of 90 degrees gives 0.707 for
// both w and y. The rightmost factor of the product acts first.
Quaternion FromEuler(Vector3 degrees) {
    const Vector3 half = degrees * (degreesToRadians * 0.5f);
    const Quaternion x(std::cos(half.x), std::sin(half.x), 0, 0);
    const Quaternion y(std::cos(half.y), 0, std::sin(half.y), 0);
    const Quaternion z(std::cos(half.z), 0, 0, std::sin(half.z));
    return y * x * z;
}

Vector3 ToEuler(Quaternion rotation) {
    const glm::mat3 axes = glm::mat3_cast(glm::normalize(rotation));
    // The columns are the rotated right, up and forward axes. Forward points down by the sine of
    // the pitch; rounding may push it past 1, where `asin` returns NaN.
    const float sinPitch = std::clamp(-axes[2].y, -1.0f, 1.0f);
    Vector3 radians;
    radians.x = std::asin(sinPitch);
    // Near 90 degrees, forward has almost no horizontal part to read the yaw from, so the right
    // axis is used.
    if (std::abs(sinPitch) > 0.99999f) {
        radians.y = std::atan2(-axes[0].z, axes[0].x);
    } else {
        radians.y = std::atan2(axes[2].x, axes[2].z);
        radians.z = std::atan2(axes[0].y, axes[1].y);
    }
    Vector3 degrees = radians / degreesToRadians;
    for (int i = 0; i < 3; ++i) {
        if (degrees[i] < 0) degrees[i] += 360.0f;
        // A tiny negative angle becomes exactly 360 when 360 is added to it, and has to read as 0.
        if (degrees[i] >= 360.0f || degrees[i] < 1e-5f) degrees[i] = 0;
    }
    return degrees;
}

Quaternion LookRotation(Vector3 direction, Vector3 upwards) {
    const Vector3 z = Normalized(direction);
    if (z == Vector3()) return noRotation;
    Vector3 x = Normalized(glm::cross(upwards, z));
    // `upwards` is zero or parallel to the direction. For steep directions, a replacement along z
    // is chosen whose sign keeps the right axis at +x, both straight up and straight down.
    if (x == Vector3()) x = Normalized(glm::cross(std::abs(z.y) > 0.9f ? forward * -z.y : up, z));
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

Quaternion FromToRotation(Vector3 from, Vector3 to) {
    const Vector3 a = Normalized(from), b = Normalized(to);
    if (a == Vector3() || b == Vector3()) return noRotation;
    const float cosine = glm::dot(a, b);
    // For opposite directions the cross product vanishes, so this makes a half turn about a
    // perpendicular axis. `right` can't supply one if `a` lies nearly along it; `up` does then.
    if (cosine < -0.99999f) return AngleAxis(180, std::abs(a.x) < 0.9f ? glm::cross(a, right) : glm::cross(a, up));
    const Vector3 axis = glm::cross(a, b);
    // Normalizing halves the angle: for 90 degrees, w = 1 and an axis of length 1 both become
    // 0.707.
    return glm::normalize(Quaternion(1 + cosine, axis.x, axis.y, axis.z));
}

Quaternion AngleAxis(float degrees, Vector3 axis) {
    const Vector3 unit = Normalized(axis);
    if (unit == Vector3()) return noRotation;
    const float half = degrees * degreesToRadians * 0.5f;
    const Vector3 part = unit * std::sin(half);
    return Quaternion(std::cos(half), part.x, part.y, part.z);
}

float Angle(Quaternion a, Quaternion b) {
    // q and -q are the same rotation, hence the absolute value. Angles below about 0.16 degrees
    // count as 0.
    const float cosine = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return cosine > 0.999999f ? 0.0f : std::acos(cosine) * 2.0f / degreesToRadians;
}

float Angle(Vector3 a, Vector3 b) {
    const float lengths = std::sqrt(glm::dot(a, a) * glm::dot(b, b));
    if (lengths < 1e-15f) return 0;
    return std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f)) / degreesToRadians;
}

// NaN fails the comparison and returns 0.
float Clamp01(float value) { return value > 0 ? std::min(value, 1.0f) : 0.0f; }
float Lerp(float a, float b, float part) { return a + (b - a) * Clamp01(part); }
Vector3 Lerp(Vector3 a, Vector3 b, float part) { return a + (b - a) * Clamp01(part); }
Quaternion Slerp(Quaternion a, Quaternion b, float part) { return glm::slerp(a, b, Clamp01(part)); }

Vector3 Slerp(Vector3 a, Vector3 b, float part) {
    part = Clamp01(part);
    const float lengthA = glm::length(a), lengthB = glm::length(b);
    if (lengthA < 1e-5f || lengthB < 1e-5f) return Lerp(a, b, part);
    const float cosine = glm::dot(a, b) / (lengthA * lengthB);
    // Also avoids dividing by a sine of nearly 0 below.
    if (cosine > 0.99999f) return Lerp(a, b, part);
    if (cosine < -0.99999f) {
        // For opposite directions, every way around is equally short. This one turns a camera without tilting it. Linear
        // interpolation would not turn it at all.
        const Vector3 side = LookRotation(a) * right;
        // Halfway, the cosine is 0 and the result points along `side`: from forward to back, it
        // passes through right.
        return (a / lengthA * std::cos(part * pi) + side * std::sin(part * pi)) * Lerp(lengthA, lengthB, part);
    }
    const float angle = std::acos(cosine);
    const Vector3 direction =
        (a / lengthA * std::sin((1 - part) * angle) + b / lengthB * std::sin(part * angle)) / std::sin(angle);
    return direction * Lerp(lengthA, lengthB, part);
}

Vector3 Normalized(Vector3 vector) {
    const float length = glm::length(vector);
    return length > 1e-5f ? vector / length : Vector3();
}

Vector2 Normalized(Vector2 vector) {
    const float length = glm::length(vector);
    return length > 1e-5f ? vector / length : Vector2();
}

Vector3 MoveTowards(Vector3 from, Vector3 to, float longestStep) {
    const Vector3 way = to - from;
    const float distance = glm::length(way);
    // The test for 0 matters for a negative step, which moves away from `to` and would divide by
    // zero here.
    return distance <= longestStep || distance == 0 ? to : from + way / distance * longestStep;
}

Vector3 Project(Vector3 vector, Vector3 onto) {
    const float square = glm::dot(onto, onto);
    return square < 1e-15f ? Vector3() : onto * (glm::dot(vector, onto) / square);
}

// The square overflows as well: a component of 1e20 already returns false.
bool IsFinite(Vector3 vector) { return std::isfinite(glm::dot(vector, vector)); }

// With the default rounding mode, 2.5 gives 2 and 3.5 gives 4.
int RoundToInt(float value) { return TruncateToInt(std::nearbyint(value)); }

int TruncateToInt(double value) {
    if (std::isnan(value)) return 0;
    constexpr double low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
    // Clamped before the cast, as casting a value outside the range of int is undefined. A double
    // holds both limits exactly.
    return static_cast<int>(std::clamp(value, low, high));
}

// Scales first, then rotates, then moves.
Matrix4 Pose(Vector3 position, Quaternion rotation, Vector3 scale) {
    const glm::mat3 axes = glm::mat3_cast(rotation);
    return Matrix4(Vector4(axes[0] * scale.x, 0), Vector4(axes[1] * scale.y, 0), Vector4(axes[2] * scale.z, 0),
                   Vector4(position, 1));
}

Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far) {
    return glm::perspectiveRH_NO(verticalDegrees * degreesToRadians, aspect, near, far);
}

Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far) {
    return glm::orthoRH_NO(left, right, bottom, top, near, far);
}

Matrix4 ViewMatrix(Vector3 position, Quaternion rotation) {
    // The conjugate undoes the rotation, after the translation has moved the camera to the origin.
    // A point 5 units ahead ends up at z = -5.
    Matrix4 view = glm::mat4_cast(glm::conjugate(rotation));
    view = view * glm::translate(Matrix4(1.0f), -position);
    for (int column = 0; column < 4; ++column) view[column].z = -view[column].z;
    return view;
}

// This is the determinant of the upper 3x3 part: a scale of (-1, 1, 1) mirrors, but (-1, -1, 1)
// doesn't.
bool IsMirrored(const Matrix4& m) { return glm::dot(glm::cross(Vector3(m[0]), Vector3(m[1])), Vector3(m[2])) < 0; }

Vector3 TransformPoint(const Matrix4& matrix, Vector3 point) {
    const Vector4 result = matrix * Vector4(point, 1);
    return Vector3(result) / (result.w != 0 ? result.w : 1.0f);
}

Vector3 TransformVector(const Matrix4& matrix, Vector3 vector) { return Vector3(matrix * Vector4(vector, 0)); }

// A default box is a point at the origin, not an empty box: including (2, 2, 2) gives the box from
// 0 to 2. Start with the first point instead.
void Bounds::Include(Vector3 point) { *this = FromMinMax(glm::min(Min(), point), glm::max(Max(), point)); }

void Bounds::Include(const Bounds& other) { *this = FromMinMax(glm::min(Min(), other.Min()), glm::max(Max(), other.Max())); }

Bounds Bounds::Transformed(const Matrix4& matrix) const {
    // Absolute values add up the farthest reach of the corners on each axis: a cube with extents
    // of 1, turned by 45 degrees about z, reaches 1.414 along x and y.
    const Vector3 reach = glm::abs(Vector3(matrix[0])) * extents.x + glm::abs(Vector3(matrix[1])) * extents.y +
                          glm::abs(Vector3(matrix[2])) * extents.z;
    return {Vector3(matrix * Vector4(center, 1)), reach};
}

std::optional<float> Plane::Hit(const Ray& ray) const {
    const float slope = glm::dot(normal, ray.direction);
    if (std::abs(slope) < 1e-7f) return std::nullopt;
    // From 10 above a floor, looking straight down, this is -10 / -1 = 10. Planes behind the
    // origin, or through it, count as missed. The result is in lengths of `direction`.
    const float along = -DistanceTo(ray.origin) / slope;
    return along > 0 ? std::optional(along) : std::nullopt;
}

FrustumPlanes PlanesOf(const Matrix4& m) {
    const auto row = [&](int i) { return Vector4(m[0][i], m[1][i], m[2][i], m[3][i]); };
    // A point is visible when -w <= x <= w, and likewise for y and z. Each half becomes a plane: x
    // >= -w is row 3 plus row 0.
    const std::array<Vector4, 6> sums = {row(3) + row(0), row(3) - row(0), row(3) + row(1),
                                         row(3) - row(1), row(3) + row(2), row(3) - row(2)};
    FrustumPlanes planes;
    for (int i = 0; i < 6; ++i) {
        // Unit normals make `DistanceTo` return world units. A zero normal gives a plane that
        // rejects nothing.
        const float length = glm::length(Vector3(sums[i]));
        const float factor = length > 0 ? 1 / length : 0;
        planes[i] = {Vector3(sums[i]) * factor, sums[i].w * factor};
    }
    return planes;
}

bool IsInside(const FrustumPlanes& planes, const Bounds& bounds) {
    for (const Plane& plane : planes) {
        // Half the box's size along the normal. With the center 3 behind the plane and a reach of
        // 2, the sum is -1 and the box is outside. Boxes that cross a plane are kept.
        const float reach = glm::dot(glm::abs(plane.normal), bounds.extents);
        if (plane.DistanceTo(bounds.center) + reach < 0) return false;
    }
    return true;
}

}    // namespace engine
