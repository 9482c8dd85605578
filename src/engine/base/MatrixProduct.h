#pragma once

#include <cstring>

#include "engine/base/Maths.h"

namespace engine {

/// Computes a * b for affine matrices, that is, without perspective. It uses SIMD: thousands of bones need some products each
/// frame, and the general product takes several times as long. `result` may be one of the two operands.
inline void Multiply(const Matrix4& a, const Matrix4& b, Matrix4& result) {
    using Four = float __attribute__((vector_size(16)));
    const auto column = [](const Matrix4& matrix, int i) {
        Four numbers;
        std::memcpy(&numbers, &matrix[i], sizeof(numbers));
        return numbers;
    };
    const Four x = column(a, 0), y = column(a, 1), z = column(a, 2), place = column(a, 3);
    const auto move = [&](int i) { return x * b[i].x + y * b[i].y + z * b[i].z; };
    const Four columns[] = {move(0), move(1), move(2), move(3) + place};
    std::memcpy(static_cast<void*>(&result), columns, sizeof(columns));
}

}    // namespace engine
