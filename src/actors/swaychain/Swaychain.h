#pragma once

#include <string>
#include <vector>

#include "actors/swaychain/SwaychainCollider.h"
#include "engine/base/Curve.h"
#include "engine/object/Transform.h"

namespace client {

/// Makes hair, sleeves and skirts of a figure swing after the animation has moved it:
///     figure:GetComponent("Swaychain"):InitSwaychain(1, 60, 0.1, 0.1, 0.1, 0.5, 0.02, 0, -0.01, 0, 0, 0, 0)
/// A chain starts at a bone below "Model/Bip001" whose name is in one of the lists. Each bone of a chain is a particle that keeps
/// its distance to the previous one and is pulled back to the animated pose. Bones whose objects are optimised away don't swing.
class Swaychain final : public Component {
public:
    static void Describe();

    enum class RoleType { Man, Woman };
    enum class FreezeAxis { None, X, Y, Z };

    RoleType CurRole = RoleType::Man;
    bool isChuangJue = false;    // a figure of the role creation screen, whose bones have other names
    std::vector<std::string> manBoneRoots{"bone_01", "bone_06", "bone_11", "bone_16", "bone_23", "bone_28", "bone_33",
                                          "bone_38", "bone_43", "bone_48", "bone_53", "bone_58", "bone_63", "bone_68"};
    std::vector<std::string> womanBoneRoots{"Bone_01", "Bone_06", "Bone_11", "Bone_17", "Bone_24", "Bone_29",
                                            "Bone_32", "Bone_35", "Bone_41", "Bone_46", "Bone_51", "Bone_56",
                                            "Bone_61", "Bone_66", "Bone_71", "Bone_74", "Bone_77", "Bone_80"};
    std::vector<std::string> manCJBoneRoots{"Bone107", "Bone091", "Bone095", "Bone099", "Bone071",
                                            "Bone078", "Bone082", "Bone086", "Bone074", "Bone110"};
    std::vector<std::string> womanCJBoneRoots{"Bone109", "Bone076", "Bone071", "Bone087", "Bone097", "Bone082", "Bone092"};

    float m_UpdateRate = 60;    // steps a second; 0: one step a frame
    // How a chain swings, each from 0 to 1. The curves scale the values from the root (0) to the end of the longest chain (1).
    float m_Damping = 0, m_Elasticity = 0, m_Stiffness = 0, m_Inert = 0;
    float m_Radius = 0;    // of the particles, for collisions
    Curve m_DampingDistrib, m_ElasticityDistrib, m_StiffnessDistrib, m_InertDistrib, m_RadiusDistrib;
    Vector3 Gravity, Force;    // in world space, per step; the part of the gravity that the rest pose already shows is subtracted
    // Either of these adds a particle behind the last bone, so that this bone turns too. `m_EndLength` counts in lengths of the
    // last bone.
    float m_EndLength = 0;
    Vector3 m_EndOffset;
    std::vector<Ref<SwaychainCollider>> Colliders;
    std::vector<Ref<Transform>> Exclusions;    // these bones and all below them don't swing
    FreezeAxis m_FreezeAxis = FreezeAxis::None;

    // Stops the swinging if the figure is farther than this from an object, or without one from the main camera.
    bool m_DistantDisable = false;
    Ref<Transform> m_ReferenceObject;
    float m_DistanceToObject = 20;

    /// Sets the chains up. Later changes of the fields above take effect with the next call.
    void InitSwaychain(RoleType roleType, float updateRate, float damping, float elasticity, float stiffness, float inert,
                       float radius, float gravityX, float gravityY, float gravityZ, float forceX, float forceY, float forceZ);
    /// 0 leaves the figure to its animation alone.
    void SetWeight(float weight);
    float GetWeight() const { return m_Weight; }
    /// Moves the bones back to the pose in which the chains were set up.
    void InitTransforms();
    /// To be called when the bones have new objects: existing chains are set up again with those.
    void FindBones();

    void OnEnabled() override { ResetParticlesPosition(); }
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisabled() override { InitTransforms(); }
    void OnDestroyed() override;

private:
    struct Particle {
        Ref<Transform> m_Transform;    // null for the one behind the last bone
        bool isEnd = false;
        int m_ParentIndex = -1;
        float m_Damping = 0, m_Elasticity = 0, m_Stiffness = 0, m_Inert = 0, m_Radius = 0;
        float m_BoneLength = 0;    // from the root
        Vector3 m_Position, m_PrevPosition;
        Vector3 m_EndOffset;    // relative to the last bone
        Vector3 m_InitLocalPosition;
        Quaternion m_InitLocalRotation;
    };
    struct Chain {
        std::string root;
        std::vector<Particle> particles;    // parents first
    };

    void FindBoneRoots();
    void AddThighCollider(Ref<SwaychainCollider>& collider, const char* side);
    void SetupParticles();
    void AppendParticles(Chain& chain, Transform& bone, int parentIndex, float length);
    void AppendEnd(Chain& chain, const Transform& bone, int parentIndex, float length);
    void ShapeParticle(Particle& particle) const;

    template <class Visit>
    void ForEachLink(Visit visit);
    void ResetParticlesPosition();
    void CheckDistance();
    void UpdateSwaychains(float seconds);
    int CountSteps(float seconds);
    void MoveParticles(bool isStep);
    void ConstrainParticles(bool isStep);
    void Freeze(const Transform& parent, Vector3 origin, Vector3& position) const;
    void ApplyParticlesToTransforms();

    float m_Weight = 1;
    std::vector<Ref<Transform>> m_BoneRoots;
    std::vector<Chain> m_ParticleDir;
    Ref<SwaychainCollider> LThighSwaychainCollider, RThighSwaychainCollider;
    Vector3 m_LocalGravity;    // in the space of the first root at rest
    Vector3 m_ObjectMove, m_ObjectPrevPosition;
    float m_BoneTotalLength = 0, m_ObjectScale = 1;
    float m_Time = 0;    // seconds for which no step was made yet
    bool m_DistantDisabled = false;
};

}    // namespace client
