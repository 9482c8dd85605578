#pragma once

#include <unordered_map>

#include "actors/render/IActorRender.h"
#include "assets/delivery/WalkableQueue.h"

namespace client {

/// Gives every actor the mesh that suits its size on the screen of the main camera, a few actors a frame:
///     WebGLActors::SetIsUseLODCulling(actor, true, 0);    // off for new ones
/// Actors say themselves when they come, are switched on and off, and go.
class WebGLActors {
public:
    static void Initialize() { run.isInitialized = true; }
    static void Update();
    static void OnGameStop();

    static void AddActor(IActorRender& actorRender);
    static void OnEnable(IActorRender& actorRender);
    static void OnDisable(IActorRender& actorRender);
    static void OnDestroy(IActorRender& actorRender);
    /// It is hidden until the main camera sees it. The log tells once when a camera shows it that only lacks the tag of the main one.
    static void OnUnseen(const IActorRender& actorRender);
    /// `lodLevelBias` is added to the level: 1 is a level coarser. Without culling it shows the full mesh again.
    static void SetIsUseLODCulling(IActorRender& actorRender, bool useCulling, int lodLevelBias);
    static int GetActorCount() { return static_cast<int>(run.actorDic.size()); }

private:
    struct Actor : QueueLink<Actor> {
        explicit Actor(IActorRender& actorRender);

        IActorRender& actorRender;
        IActorRender::Attaches attaches;
        Vector3 boundExtents, oldWScale;
        bool isEnabled = false;
        bool isVaildCulling;    // it has all that it takes
        bool isUseCulling = false;
        int lodLevelBias = 0;
    };
    struct Run {
        bool isInitialized = false;
        bool isMissingCameraLogged = false;
        std::unordered_map<ObjectId, Actor> actorDic;    // by scene object
        WalkableQueue<Actor> cullingActorList;
        WalkableQueue<Actor>::Cursor cullingActorIter{cullingActorList};
    };
    static Actor* Find(const IActorRender& actorRender);
    static int CalcCulling(Actor& actor);

    static Run run;
};

}    // namespace client
