/*
 * Tells the reader of records which fields "game.json" may have, and under which names. This has
 * to run before a `GamePlan` is read, and it must bear repetition: `FindGaps` and
 * `GameBuilder::Build` both call it in one run.
 */
#include "GamePlan.h"

#include "engine/object/Describe.h"

namespace builder {

void GamePlan::Describe() {
    // The entries of `ahead` and `ahead2` are records themselves, so their type needs a
    // description, too.
    engine::Description<Ahead>("GamePlan.Ahead")
        .Stored("bundle", &Ahead::bundle)
        .Stored("asset", &Ahead::asset)
        .Stored("level", &Ahead::level)
        .Stored("profession", &Ahead::profession)
        .Stored("sex", &Ahead::sex)
        .Stored("isForLowMemory", &Ahead::isForLowMemory);
    engine::Description<GamePlan>("GamePlan")
        .Stored("title", &GamePlan::title)
        .Stored("packs", &GamePlan::packs)
        .Stored("smallPicturePacks", &GamePlan::smallPicturePacks)
        .Stored("installed", &GamePlan::installed)
        .Stored("ahead", &GamePlan::ahead)
        .Stored("ahead2", &GamePlan::ahead2)
        .Stored("aliasAtlases", &GamePlan::aliasAtlases)
        .Stored("renamings", &GamePlan::renamings)
        .Stored("profileRenamings", &GamePlan::profileRenamings);
}

}    // namespace builder
