/*
 * Switches one default shared by the whole program: Initialize turns recycling on, DisableRecycle
 * turns it off, and the last call wins.
 */
#include "core/lua/ScriptTweens.h"

#include "engine/object/Describe.h"
#include "engine/tween/TweenManager.h"

namespace client {

void ScriptTweens::Describe() { Description<ScriptTweens>("ScriptTweens").Static("DisableRecycle", &DisableRecycle); }

void ScriptTweens::Initialize() { TweenManager::isRecyclableByDefault = true; }
void ScriptTweens::DisableRecycle() { TweenManager::isRecyclableByDefault = false; }

}    // namespace client
