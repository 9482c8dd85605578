#pragma once

#include <unordered_map>

#include "actors/render/IActorRender.h"
#include "assets/delivery/WalkableQueue.h"

namespace client {

/// Chooses each actor's level of detail by its size on the screen of the main camera, a few actors a frame:
///     WebGLActors::SetIsUseLODCulling(actor, true, 0);    // off by default
/// Actors register themselves, and report when they are enabled, disabled or destroyed.
class WebGLActors {
public:
    static void Initialize() { run.isInitialized = true; }
    static void Update();
    static void OnGameStop();

    static void AddActor(IActorRender& actorRender);
    static void OnEnable(IActorRender& actorRender);
    static void OnDisable(IActorRender& actorRender);
    static void OnDestroy(IActorRender& actorRender);
    /// Called while an actor is hidden because the main camera has not seen it. If the only reason is that its camera lacks the
    /// tag of the main camera, this logs a warning, once.
    static void OnUnseen(const IActorRender& actorRender);
    /// `lodLevelBias` is added to the level: 1 selects the next coarser one. Turning culling off restores the full mesh.
    static void SetIsUseLODCulling(IActorRender& actorRender, bool useCulling, int lodLevelBias);
    static int GetActorCount() { return static_cast<int>(run.actorDic.size()); }

private:
    struct Actor : QueueLink<Actor> {
        explicit Actor(IActorRender& actorRender);

        IActorRender& actorRender;
        IActorRender::Attaches attaches;
        Vector3 boundExtents, oldWScale;
        bool isEnabled = false;
        bool isVaildCulling;    // has all that the calculation needs
        bool isUseCulling = false;
        int lodLevelBias = 0;
    };
    struct Run {
        bool isInitialized = false;
        bool isMissingCameraLogged = false;
        std::unordered_map<ObjectId, Actor> actorDic;    // keyed by scene object
        WalkableQueue<Actor> cullingActorList;
        WalkableQueue<Actor>::Cursor cullingActorIter{cullingActorList};
    };
    static Actor* Find(const IActorRender& actorRender);
    static int CalcCulling(Actor& actor);

    static Run run;
};

}    // namespace client
