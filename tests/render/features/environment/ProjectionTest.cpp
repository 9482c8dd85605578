/*
 * Checks where a projector paints and which objects it draws again. The first test compares pixels
 * of the floor with IsLit(), which works out the projector's volume from its axes instead of a
 * matrix. The second one reads the trace of draw calls and collects the names of the objects drawn
 * with the projector's shader. The projector describes the volume and the material, and the
 * projection is the registered feature that draws with them. The tests hand the projector over
 * with SetProjector() again after they change its fields.
 */
#include "render/PictureFixture.h"
#include "render/features/Features.h"
#include "render/features/environment/Projection.h"

namespace client {
namespace {

/// A green floor with a post on it, and a projector above them that projects red.
class ProjectionTest : public PictureFixture {
protected:
    ProjectionTest() {
        camera.GetTransform().SetPosition({0, 14, -12});
        camera.GetTransform().SetEuler({50, 0, 0});
        floor.GetTransform().SetLocalScale({10, 1, 10});
        projector->GetTransform().SetPosition({1, 8, 1});
        projector->GetTransform().SetEuler({80, 30, 10});
        projector->farPlane = 30;
        projector->material = Material::Create(SampleShader("Projector"));
        projector->material->properties.SetColor("_Color", red);
        Features::Instance().AddFeature(&projection, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, true, nullptr,
                                        true);
    }
    /// Whether the projector covers a point, calculated without a matrix. Empty near the edge.
    std::optional<bool> IsLit(Vector3 place) const {
        const Transform& eye = projector->GetTransform();
        const Vector3 way = place - eye.GetPosition();
        const float ahead = glm::dot(way, eye.GetForward());
        // This is half the height of the volume at the point's distance: constant for an
        // orthographic projector, growing with the distance otherwise. At 40 degrees and 8 units
        // ahead it is 8 * tan(20°) = 2.9, and an aspect of 1.5 makes half the width 4.4.
        const float reach = projector->isOrthographic ? projector->orthographicSize
                                                      : ahead * std::tan(projector->fieldOfView * degreesToRadians / 2);
        // The smallest distance to a side, to the top or bottom, or to the near or far plane
        // decides. It is negative as soon as the point is beyond one of them.
        const float room =
            std::min({reach * projector->aspect - std::abs(glm::dot(way, eye.GetRight())),
                      reach - std::abs(glm::dot(way, eye.GetUp())), ahead - projector->nearPlane, projector->farPlane - ahead});
        // A pixel so close to the border may fall on either side by rounding, so there is no
        // answer for it.
        if (std::abs(room) < 0.15f) return {};
        return room > 0;
    }

    MeshRenderer& floor = Add("Floor", Mesh::Plane(), Paint(green), {});
    Ref<Projector> projector = SceneObject::Create("Projector").AddComponent<Projector>();
    Projection projection;
};

TEST_F(ProjectionTest, DrawsExactlyOnWhatIsInFrontOfTheProjector) {
    for (const bool isOrthographic : {false, true}) {
        for (const float farPlane : {30.0f, 8.5f}) {    // with the second value, the floor slopes out of range
            projector->isOrthographic = isOrthographic;
            projector->orthographicSize = 2.5f;
            projector->fieldOfView = 40;
            projector->aspect = 1.5f;
            projector->farPlane = farPlane;
            projection.SetProjector(projector);
            const std::vector<Color32> picture = Picture(Format("projector {0} {1}", isOrthographic, farPlane));
            int litCount = 0;
            for (int y = 0; y < height; y += 2) {
                for (int x = 0; x < width; x += 2) {
                    const Ray ray = camera.ScreenToRay({x + 0.5f, y + 0.5f});
                    // Follows the ray down to the floor at height 0. From a height of 14 with a
                    // direction whose y is -0.7, the quotient is -20, so the point lies 20 units
                    // along the ray.
                    const std::optional<bool> isLit = IsLit(ray.origin - ray.direction * (ray.origin.y / ray.direction.y));
                    if (!isLit) continue;
                    litCount += *isLit;
                    EXPECT_EQ(picture[y * width + x], Color32(*isLit ? red : green)) << x << " " << y;
                }
            }
            // Without this, a projector that covers nothing, both in the picture and in the
            // calculation, would pass.
            EXPECT_GT(litCount, 40);
        }
    }
}

TEST_F(ProjectionTest, DrawsOnlyOnObjectsInRangeThatAreNotIgnored) {
    // The projector is at height 8 and reaches 30 units, so the floor is now out of range and
    // stays out of the names below.
    floor.GetTransform().SetPosition({0, -50, 0});
    const auto addCube = [&](const std::string& name, const Ref<Material>& material, Vector3 place) -> MeshRenderer& {
        // Each cube gets a copy of the mesh made by encoding and decoding, so that its name is not
        // written to the mesh that Mesh::Cube() returned.
        const Ref<Mesh> mesh = MakeAsset<Mesh>();
        mesh->Decode(Mesh::Cube()->Encode());
        mesh->name = name;
        return Add(name, mesh, material, place);
    };
    addCube("Near", Paint(green), {1, 0, 1});
    addCube("Far", Paint(green), {6, 0, 1});
    MeshRenderer& ignored = addCube("Ignored", Paint(green), {1, 0, 2});
    ignored.owner.SetLayer(7);
    const Ref<Material> glass = Paint(blue);
    // The high queue puts this cube among the transparent objects, which the projection draws only
    // after SetIsInTransparent(true).
    glass->SetRenderQueue(3000);
    addCube("Glass", glass, {0, 0, 1});
    projector->ignoredLayers = {1 << 7};
    // At 30 degrees, half the height of the volume is about 2.1 units at the level of the cubes.
    // Near is right below the projector, while Far is 5 units to the side.
    projector->fieldOfView = 30;
    projection.SetProjector(projector);
    const auto drawn = [&] {
        const std::string trace = Trace();
        std::string names;
        // From each mention of the projector's shader, the search goes back to the closest "draw "
        // and takes the word behind it; 5 is the length of "draw ". An object drawn twice would be
        // listed twice.
        for (std::size_t i = 0; (i = trace.find("Scene/Projector", i)) != trace.npos; ++i) {
            const std::size_t name = trace.rfind("draw ", i) + 5;
            names += trace.substr(name, trace.find(' ', name) - name) + " ";
        }
        return names;
    };
    EXPECT_EQ(drawn(), "Near ");
    projection.SetIsInTransparent(true);
    EXPECT_EQ(drawn(), "Glass ");
    projection.SetIsInTransparent(false);

    // Nothing is drawn while the projection is off, but the frame must still write the matrix to
    // the material. It is removed first to show that it really is written anew.
    projection.SetIsDraw(false);
    projector->material->properties.Remove("_ProjectionMatrix");
    EXPECT_EQ(drawn(), "");
    EXPECT_TRUE(projector->material->properties.Has("_ProjectionMatrix"));
    projection.SetIsDraw(true);
    for (float Projector::*const field : {&Projector::fieldOfView, &Projector::aspect, &Projector::farPlane}) {
        for (const float wrong : {0.0f, std::numeric_limits<float>::quiet_NaN()}) {
            const float right = std::exchange(projector.Get()->*field, wrong);
            projection.SetProjector(projector);
            // The names do not matter here. The frame only has to get through with a volume that
            // has no size or is not a number.
            drawn();
            projector.Get()->*field = right;
        }
    }
    // With the right values back in place, the wrong ones must have left no trace.
    projection.SetProjector(projector);
    EXPECT_EQ(drawn(), "Near ");
    projector->material = nullptr;
    EXPECT_EQ(drawn(), "");
    DestroyNow(&projector->owner);
    EXPECT_EQ(drawn(), "");
}

}    // namespace
}    // namespace client
