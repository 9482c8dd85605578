#include "render/features/water/ReflectionUtility.h"

namespace client {

Matrix4 ReflectionUtility::CaculateReflectMatrix(Vector3 normal, Vector3 positionWS) {
    Matrix4 matrix(glm::mat3(1.0f) - 2.0f * glm::outerProduct(normal, normal));
    matrix[3] = Vector4(2 * glm::dot(normal, positionWS) * normal, 1);
    return matrix;
}

void ReflectionUtility::GetMatrixs(const Camera& camera, Vector3 normal, Vector3 positionWS, float clipPlaneOffset,
                                   Matrix4& worldToCameraMatrix, Matrix4& projectionMatrix) {
    worldToCameraMatrix = camera.GetView() * CaculateReflectMatrix(normal, positionWS);
    const Vector4 plane(normal, -glm::dot(normal, positionWS) - clipPlaneOffset);
    projectionMatrix = camera.GetObliqueProjection(glm::transpose(glm::inverse(worldToCameraMatrix)) * plane);
}

}    // namespace client
