/*
 * Simulates chains of bones that swing behind an animated figure. Setup finds the root bones,
 * turns them and their descendants into particles and scales the parameters along the chains.
 * While active, `OnFrame` restores the rest pose before the animation, and `OnLateFrame` moves the
 * particles, fits them to their parents and turns the bones to match. Particles keep world
 * positions between frames, so they have to be reset when the simulation resumes after a pause. A
 * particle refers to its parent by index within its chain, so the order of a chain must not
 * change.
 */
#include "actors/swaychain/Swaychain.h"

#include "core/FrameOrder.h"
#include "engine/base/Clock.h"
#include "engine/object/Describe.h"
#include "engine/object/SceneObject.h"
#include "render/pipeline/Cameras.h"

namespace client {

void Swaychain::Describe() {
    DescribeEnum<RoleType>("Swaychain.RoleType", {{"Man", RoleType::Man}, {"Woman", RoleType::Woman}});
    DescribeEnum<FreezeAxis>("Swaychain.FreezeAxis",
                             {{"None", FreezeAxis::None}, {"X", FreezeAxis::X}, {"Y", FreezeAxis::Y}, {"Z", FreezeAxis::Z}});
    Description<Swaychain>("Swaychain")
        .Base<Component>()
        .FrameOrder(frameOrder::swaychain)
        .Stored("CurRole", &Swaychain::CurRole)
        .Field("isChuangJue", &Swaychain::isChuangJue)
        .Stored("manBoneRoots", &Swaychain::manBoneRoots)
        .Stored("womanBoneRoots", &Swaychain::womanBoneRoots)
        .Stored("manCJBoneRoots", &Swaychain::manCJBoneRoots)
        .Stored("womanCJBoneRoots", &Swaychain::womanCJBoneRoots)
        .Field("m_UpdateRate", &Swaychain::m_UpdateRate)
        .Field("Damping", &Swaychain::m_Damping)
        .Field("DampingDistrib", &Swaychain::m_DampingDistrib)
        .Field("Elasticity", &Swaychain::m_Elasticity)
        .Field("ElasticityDistrib", &Swaychain::m_ElasticityDistrib)
        .Field("Stiffness", &Swaychain::m_Stiffness)
        .Field("StiffnessDistrib", &Swaychain::m_StiffnessDistrib)
        .Field("Inert", &Swaychain::m_Inert)
        .Field("InertDistrib", &Swaychain::m_InertDistrib)
        .Field("Radius", &Swaychain::m_Radius)
        .Field("RadiusDistrib", &Swaychain::m_RadiusDistrib)
        .Field("Gravity", &Swaychain::Gravity)
        .Field("Force", &Swaychain::Force)
        .Field("m_EndLength", &Swaychain::m_EndLength)
        .Field("m_EndOffset", &Swaychain::m_EndOffset)
        .Field("Colliders", &Swaychain::Colliders)
        .Field("Exclusions", &Swaychain::Exclusions)
        .Stored("m_FreezeAxis", &Swaychain::m_FreezeAxis)
        .Field("m_DistantDisable", &Swaychain::m_DistantDisable)
        .Field("m_ReferenceObject", &Swaychain::m_ReferenceObject)
        .Field("m_DistanceToObject", &Swaychain::m_DistanceToObject)
        .Stored("m_Weight", &Swaychain::m_Weight)
        .Method("InitSwaychain",
                [](Swaychain& self, int role, float updateRate, float damping, float elasticity, float stiffness, float inert,
                   float radius, float gravityX, float gravityY, float gravityZ, float forceX, float forceY, float forceZ) {
                    // Scripts pass a number: 1 is the woman, and any other value is the man.
                    self.InitSwaychain(role == 1 ? RoleType::Woman : RoleType::Man, updateRate, damping, elasticity, stiffness,
                                       inert, radius, gravityX, gravityY, gravityZ, forceX, forceY, forceZ);
                })
        .Method("SetWeight", &Swaychain::SetWeight)
        .Method("GetWeight", &Swaychain::GetWeight);
}

// Setup

void Swaychain::InitSwaychain(RoleType roleType, float updateRate, float damping, float elasticity, float stiffness, float inert,
                              float radius, float gravityX, float gravityY, float gravityZ, float forceX, float forceY,
                              float forceZ) {
    CurRole = roleType;
    m_UpdateRate = updateRate;
    m_Damping = damping;
    m_Elasticity = elasticity;
    m_Stiffness = stiffness;
    m_Inert = inert;
    m_Radius = radius;
    Gravity = {gravityX, gravityY, gravityZ};
    Force = {forceX, forceY, forceZ};
    InitTransforms();    // otherwise the current swinging pose would become the rest pose
    FindBoneRoots();
    AddThighCollider(LThighSwaychainCollider, "L");
    AddThighCollider(RThighSwaychainCollider, "R");
    // Last, since it uses the parameters and the roots set above.
    SetupParticles();
}

void Swaychain::FindBones() {
    // Only refreshes roots that were found before; without them nothing is set up.
    if (m_BoneRoots.empty()) return;
    FindBoneRoots();
    SetupParticles();
}

void Swaychain::FindBoneRoots() {
    m_BoneRoots.clear();
    const bool isWoman = CurRole == RoleType::Woman;
    const std::vector<std::string>& names =
        isChuangJue ? (isWoman ? womanCJBoneRoots : manCJBoneRoots) : (isWoman ? womanBoneRoots : manBoneRoots);
    SceneObject* skeleton = owner.Find("Model/Bip001");
    // The roots stay empty here. `SetupParticles` then leaves no chains, and `OnLateFrame`
    // simulates nothing.
    if (!skeleton || names.empty()) return;
    skeleton->ForEachObject(false, [&](SceneObject& bone) {
        if (std::find(names.begin(), names.end(), bone.name) != names.end()) m_BoneRoots.push_back(&bone.GetTransform());
        // Turns false once there are as many roots as names; a name without a bone keeps it true
        // to the end.
        return m_BoneRoots.size() < names.size();
    });
}

void Swaychain::AddThighCollider(Ref<SwaychainCollider>& collider, const char* side) {
    SceneObject* thigh = owner.Find("Model/Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 " + std::string(side) + " Thigh");
    if (!thigh) return;
    collider = thigh->GetOrAddComponent<SwaychainCollider>();
    collider->m_Center = {-0.42f, -0.03f, 0.05f};
    collider->m_Height = 0.88f;
    collider->m_Radius = CurRole == RoleType::Man ? 0.18f : 0.15f;
    // Setup may run again for the same figure, and the collider would then be listed and tested
    // twice.
    if (std::find(Colliders.begin(), Colliders.end(), collider) == Colliders.end()) Colliders.push_back(collider);
}

void Swaychain::SetupParticles() {
    // Cleared even if there are no roots, so that the particles of earlier roots don't go on
    // moving.
    m_ParticleDir.clear();
    if (m_BoneRoots.empty()) return;
    // Gravity in the axes of the first root as it is posed at setup. `MoveParticles` turns it back
    // with the bone to see how far that has tilted since.
    m_LocalGravity = glm::conjugate(m_BoneRoots.front()->GetRotation()) * Gravity;
    m_ObjectScale = GetTransform().GetWorldScale().x;
    m_ObjectPrevPosition = GetTransform().GetPosition();
    m_ObjectMove = {};
    m_BoneTotalLength = 0;
    for (const Ref<Transform>& root : m_BoneRoots) {
        const std::string& rootName = root->owner.name;
        // Roots of the same name share a chain, in which each starts its own tree with the parent
        // index -1.
        auto chain =
            std::find_if(m_ParticleDir.begin(), m_ParticleDir.end(), [&](const Chain& each) { return each.root == rootName; });
        if (chain == m_ParticleDir.end()) chain = m_ParticleDir.insert(chain, {rootName, {}});
        AppendParticles(*chain, *root, -1, 0);
    }
    // A second pass, as the greatest length is known only when all chains are complete.
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles) ShapeParticle(particle);
}

// Adds a bone and then its descendants, depth first, so a parent's index is lower than those of
// its children. The loops over particles rely on this to handle parents first.
void Swaychain::AppendParticles(Chain& chain, Transform& bone, int parentIndex, float length) {
    const Vector3 position = bone.GetPosition();
    // The length is measured along the bones from the root, which has 0: two further bones at
    // steps of 0.2 get 0.2 and 0.4.
    if (parentIndex >= 0) length += glm::distance(chain.particles[parentIndex].m_Position, position);
    m_BoneTotalLength = std::max(m_BoneTotalLength, length);
    const int index = static_cast<int>(chain.particles.size());
    chain.particles.push_back({.m_Transform = &bone,
                               .m_ParentIndex = parentIndex,
                               .m_BoneLength = length,
                               .m_Position = position,
                               .m_PrevPosition = position,
                               .m_InitLocalPosition = bone.GetLocalPosition(),
                               .m_InitLocalRotation = bone.GetLocalRotation()});
    const std::vector<SceneObject*>& children = bone.owner.GetChildren();
    // An excluded bone is left out together with everything below it.
    for (SceneObject* child : children)
        if (std::find(Exclusions.begin(), Exclusions.end(), &child->GetTransform()) == Exclusions.end())
            AppendParticles(chain, child->GetTransform(), index, length);
    // This looks at all children, so a bone whose children are all excluded gets no end particle.
    if (children.empty() && (m_EndLength > 0 || !IsSame(m_EndOffset, Vector3()))) AppendEnd(chain, bone, index, length);
}

// A bone is turned towards the particle of its child, so the last bone needs an extra particle
// without a bone to be turned at all.
void Swaychain::AppendEnd(Chain& chain, const Transform& bone, int parentIndex, float length) {
    Particle end{.isEnd = true, .m_ParentIndex = parentIndex};
    const Vector3 place = bone.GetPosition();
    // A positive length takes precedence over the offset, which is given in the figure's axes. The
    // length continues the line from the parent: with the parent at 1 and the bone at 3, the
    // mirrored point is 5, and a length of 0.5 puts the end at 4.
    if (m_EndLength <= 0)
        end.m_EndOffset = bone.InverseTransformPoint(place + GetTransform().GetRotation() * m_EndOffset);
    else if (const SceneObject* parent = bone.owner.GetParent())
        end.m_EndOffset = bone.InverseTransformPoint(place * 2.0f - parent->GetTransform().GetPosition()) * m_EndLength;
    else
        end.m_EndOffset = {m_EndLength, 0, 0};
    end.m_Position = end.m_PrevPosition = bone.TransformPoint(end.m_EndOffset);
    end.m_BoneLength = length + glm::distance(place, end.m_Position);
    m_BoneTotalLength = std::max(m_BoneTotalLength, end.m_BoneLength);
    chain.particles.push_back(end);
}

void Swaychain::ShapeParticle(Particle& particle) const {
    const auto shape = [&](float value, const Curve& curve) {
        // The curve is read at the particle's share of the greatest length: 0.3 of 0.6 reads it at
        // 0.5. Without keys or length the plain value holds.
        return m_BoneTotalLength > 0 && !curve.keys.empty() ? value * curve.At(particle.m_BoneLength / m_BoneTotalLength) : value;
    };
    // A curve may exceed 1: a damping of 0.8 times 1.5 would be 1.2, and the factor 1 - 1.2 in
    // `MoveParticles` would reverse the speed.
    particle.m_Damping = Clamp01(shape(m_Damping, m_DampingDistrib));
    particle.m_Elasticity = Clamp01(shape(m_Elasticity, m_ElasticityDistrib));
    particle.m_Stiffness = Clamp01(shape(m_Stiffness, m_StiffnessDistrib));
    particle.m_Inert = Clamp01(shape(m_Inert, m_InertDistrib));
    particle.m_Radius = std::max(shape(m_Radius, m_RadiusDistrib), 0.0f);
}

// Every frame

void Swaychain::OnFrame() {
    if (m_Weight > 0 && !m_DistantDisabled) InitTransforms();    // the animation starts from the rest pose
}

void Swaychain::OnLateFrame() {
    // Checked first, so a figure that comes near is reset and simulated in the same frame.
    if (m_DistantDisable) CheckDistance();
    if (m_Weight > 0 && !m_DistantDisabled && !m_ParticleDir.empty()) UpdateSwaychains(Clock::FrameTime());
}

void Swaychain::OnDestroyed() {
    Destroy(LThighSwaychainCollider);
    Destroy(RThighSwaychainCollider);
    Colliders.clear();
}

/// Calls `visit(particle, parent, bone of the parent)` for all particles but the roots, parents first. Skips particles whose bone
/// was destroyed or has another parent now.
template <class Visit>
void Swaychain::ForEachLink(Visit visit) {
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles) {
            if (particle.m_ParentIndex < 0) continue;
            Particle& parent = chain.particles[particle.m_ParentIndex];
            // An end has no bone of its own, so only the bone of its parent must exist.
            Transform* above = parent.m_Transform.Get();
            const Transform* bone = particle.m_Transform.Get();
            if (above && (particle.isEnd || (bone && bone->owner.GetParent() == &above->owner))) visit(particle, parent, *above);
        }
}

void Swaychain::InitTransforms() {
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles)
            if (Transform* bone = particle.m_Transform.Get()) {
                // Both values are local, so the pose is right wherever the figure has moved since
                // setup.
                bone->SetLocalPosition(particle.m_InitLocalPosition);
                bone->SetLocalRotation(particle.m_InitLocalRotation);
            }
}

// Puts the particles where their bones are now and stops them, as their speed is the difference
// between the two stored positions.
void Swaychain::ResetParticlesPosition() {
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles) {
            // An end is placed by its parent's bone. A particle whose bone is gone keeps its
            // position.
            if (const Transform* bone = particle.m_Transform.Get())
                particle.m_Position = bone->GetPosition();
            else if (const Transform* last = particle.isEnd ? chain.particles[particle.m_ParentIndex].m_Transform.Get() : nullptr)
                particle.m_Position = last->TransformPoint(particle.m_EndOffset);
            particle.m_PrevPosition = particle.m_Position;
        }
    // Otherwise the whole way travelled during the pause would be applied as one move.
    m_ObjectPrevPosition = GetTransform().GetPosition();
}

void Swaychain::SetWeight(float weight) {
    if (m_Weight == weight) return;
    // At 0 `OnFrame` no longer restores the rest pose, so it is done here once. Coming from 0, the
    // particles are still where they were left. A change from 0.5 to 0.8 needs neither.
    if (weight == 0)
        InitTransforms();
    else if (m_Weight == 0)
        ResetParticlesPosition();
    m_Weight = weight;
}

void Swaychain::CheckDistance() {
    const Transform* reference = m_ReferenceObject.Get();
    // The main camera stands in if there is no reference object. Without either, the last state is
    // kept.
    if (const Camera* camera = reference ? nullptr : Cameras::mainCamera()) reference = &camera->GetTransform();
    if (!reference) return;
    const Vector3 way = reference->GetPosition() - GetTransform().GetPosition();
    // Compared as squares: for a limit of 20, a figure is far if the sum exceeds 400.
    const bool isFar = glm::dot(way, way) > m_DistanceToObject * m_DistanceToObject;
    if (isFar == m_DistantDisabled) return;
    if (!isFar) ResetParticlesPosition();
    m_DistantDisabled = isFar;
}

void Swaychain::UpdateSwaychains(float seconds) {
    const Vector3 position = GetTransform().GetPosition();
    // The sign is dropped, as this scales forces and radii; `ApplyParticlesToTransforms` handles
    // mirroring.
    m_ObjectScale = std::abs(GetTransform().GetWorldScale().x);
    m_ObjectMove = position - m_ObjectPrevPosition;
    m_ObjectPrevPosition = position;
    const int steps = CountSteps(seconds);
    for (int i = 0; i < steps; ++i) {
        MoveParticles(true);
        ConstrainParticles(true);
        m_ObjectMove = {};    // only the first step applies it
    }
    // At 60 updates and 120 frames a second, about every other frame has no step. The chains still
    // have to follow the figure then, or they would trail behind it and jerk.
    if (steps == 0) {
        MoveParticles(false);
        ConstrainParticles(false);
    }
    // Written once, after all steps: until then the bones keep the animated pose, which
    // `ConstrainParticles` reads as its target.
    ApplyParticlesToTransforms();
}

int Swaychain::CountSteps(float seconds) {
    constexpr int mostSteps = 3;    // a frame; the remaining time is dropped
    // A rate of 0 or less gives one step a frame, however long that is.
    if (m_UpdateRate <= 0) return 1;
    const float step = 1 / m_UpdateRate;
    int steps = 0;
    // At a rate of 60 a step takes 0.0167: a frame of 0.04 gives two steps and leaves 0.0067 for
    // the next frame, while one of 0.1 ends at three with nothing left. Without the limit a slow
    // frame would cause more work and slow down the next one too.
    for (m_Time += seconds; m_Time >= step; m_Time -= step)
        if (++steps == mostSteps) {
            m_Time = 0;
            break;
        }
    return steps;
}

/// Without a step the particles only move along with the figure.
void Swaychain::MoveParticles(bool isStep) {
    const Vector3 downwards = Normalized(Gravity);
    const Vector3 borne = m_BoneRoots.front() ? m_BoneRoots.front()->GetRotation() * m_LocalGravity : Vector3();
    // The part of gravity that the setup pose already shows is taken off, so an unturned figure's
    // chains don't sag: with (0, -0.1, 0) both cancel out and only `Force` is left. If the root
    // tilts by 90 degrees, nothing is taken off and gravity acts in full. The limit at 0 keeps an
    // overturned root from increasing it.
    const Vector3 force = (Gravity - downwards * std::max(glm::dot(borne, downwards), 0.0f) + Force) * m_ObjectScale;
    for (Chain& chain : m_ParticleDir)
        for (Particle& particle : chain.particles) {
            // Roots are not simulated; they follow their bones and pull the rest along.
            if (particle.m_ParentIndex < 0) {
                particle.m_PrevPosition = particle.m_Position;
                if (particle.m_Transform) particle.m_Position = particle.m_Transform->GetPosition();
            } else if (isStep) {
                const Vector3 speed = particle.m_Position - particle.m_PrevPosition, carried = m_ObjectMove * particle.m_Inert;
                // Both positions get `carried`, which keeps it out of the next speed. For a move
                // of 1 and an `m_Inert` of 0.2, the particle is carried by 0.2 and lags by 0.8.
                particle.m_PrevPosition = particle.m_Position + carried;
                particle.m_Position += speed * (1 - particle.m_Damping) + force + carried;
            } else {
                // The full move without `m_Inert`; shifting both positions leaves the speed as it
                // was.
                particle.m_PrevPosition += m_ObjectMove;
                particle.m_Position += m_ObjectMove;
            }
        }
}

// Parents come first, so each particle is fitted to the new position of its parent. The length is
// restored last, as the pull to the pose, the colliders and the frozen axis may all change it.
void Swaychain::ConstrainParticles(bool isStep) {
    ForEachLink([&](Particle& particle, const Particle& parent, const Transform& above) {
        const Vector3 offset = particle.isEnd ? particle.m_EndOffset : particle.m_Transform->GetLocalPosition();
        Matrix4 place = above.GetLocalToWorld();
        // In world units and from the bone's current local position, so the figure's scale and an
        // animated offset are included.
        const float length = glm::length(TransformVector(place, offset));
        // A lower weight moves the stiffness towards 1, which holds the particle to the animated
        // pose: 0.2 at a weight of 0.5 becomes 0.6.
        const float stiffness = 1 + (particle.m_Stiffness - 1) * Clamp01(m_Weight);
        // The pull is a fraction for each step, so applying it in frames without one would make it
        // depend on the frame rate.
        const float elasticity = isStep ? particle.m_Elasticity : 0.0f;
        Vector3& position = particle.m_Position;
        if (stiffness > 0 || elasticity > 0) {
            // Keeps the rotation and scale of the animated parent but starts from the parent's
            // simulated position.
            place[3] = Vector4(parent.m_Position, 1);
            const Vector3 target = TransformPoint(place, offset);
            position += (target - position) * elasticity;
            const Vector3 way = target - position;
            // The greatest distance allowed from the target: a length of 0.5 and a stiffness of
            // 0.6 give 0.4. It is 0 at a stiffness of 1, and twice the length at 0, which is the
            // opposite side of the parent.
            const float distance = glm::length(way), farthest = length * (1 - stiffness) * 2;
            // The limit is not negative, so a distance above it can't be 0 in the division.
            if (stiffness > 0 && distance > farthest) position += way * ((distance - farthest) / distance);
        }
        if (isStep) {
            for (const Ref<SwaychainCollider>& collider : Colliders)
                if (collider && collider->IsEnabled()) collider->Collide(position, particle.m_Radius * m_ObjectScale);
            Freeze(above, parent.m_Position, position);
        }
        const Vector3 back = parent.m_Position - position;
        // At a distance of 0.6 and a length of 0.5, it moves a sixth of the way to the parent. If
        // it is too close, the factor is negative and pushes it away; at 0 there is no direction.
        if (const float distance = glm::length(back); distance > 0) position += back * ((distance - length) / distance);
    });
}

void Swaychain::Freeze(const Transform& parent, Vector3 origin, Vector3& position) const {
    if (m_FreezeAxis == FreezeAxis::None) return;
    const Vector3 normal = parent.GetRotation() * (m_FreezeAxis == FreezeAxis::X   ? right
                                                   : m_FreezeAxis == FreezeAxis::Y ? up
                                                                                   : forward);
    // Removes the part of the offset along the parent bone's axis: for x in an unturned bone,
    // (0.3, -1, 0) becomes (0, -1, 0).
    position -= normal * glm::dot(position - origin, normal);
}

void Swaychain::ApplyParticlesToTransforms() {
    // In a mirrored figure the directions have to be mirrored too.
    Vector3 mirrors[3];
    int mirrorCount = 0;
    const SceneObject* parentObject = owner.GetParent();
    for (int i = 0; i < 3; ++i) {
        const Vector3 axis = i == 0 ? right : i == 1 ? up : forward;
        // Only the figure and its direct parent are considered, and the parent only for axes on
        // which the figure itself isn't mirrored.
        if (GetTransform().GetLocalScale()[i] < 0)
            mirrors[mirrorCount++] = GetTransform().GetRotation() * axis;
        else if (parentObject && parentObject->GetTransform().GetLocalScale()[i] < 0)
            mirrors[mirrorCount++] = parentObject->GetTransform().GetRotation() * axis;
    }
    ForEachLink([&](Particle& particle, const Particle& parent, Transform& above) {
        // A bone with several children can't point at all of them, so it keeps its rotation and
        // only the children are moved.
        if (above.owner.GetChildren().size() <= 1) {
            const Vector3 offset = particle.isEnd ? particle.m_EndOffset : particle.m_Transform->GetLocalPosition();
            Vector3 way = particle.m_Position - parent.m_Position;
            // Reflects the direction in the plane across the axis: for (1, 0, 0), (0.3, -1, 0)
            // becomes (-0.3, -1, 0).
            for (int i = 0; i < mirrorCount; ++i) way -= mirrors[i] * (2 * glm::dot(way, mirrors[i]));
            const Quaternion rotation = above.GetRotation();
            // Turns the bone from the animated direction to the simulated one, on top of its
            // animated rotation.
            above.SetRotation(FromToRotation(rotation * offset, way) * rotation);
        }
        // After the parent's turn, which would otherwise move this bone away from its particle
        // again.
        if (particle.m_Transform) particle.m_Transform->SetPosition(particle.m_Position);
    });
}

}    // namespace client
