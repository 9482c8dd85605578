#pragma once

namespace engine::lua {

// Scripts that each state runs first.

/// Scripts are only interpreted. In compiled code, LuaJIT 2.1 can skip entries in a loop over `pairs`, or never leave the loop.
/// Many games call `jit.on` at their start, so it does nothing.
inline constexpr const char* compilerScript = "jit.off() jit.on = jit.off";

/// Creates the metatable of a class. In C, looking up members would nearly double the time of a call.
inline constexpr const char* metatableScript = R"lua(
local isSame = ...
return function(resolve, nameOf)
    local methods, getters, setters = {}, {}, {}
    local meta = {}

    function meta.__index(self, key)
        local method = methods[key]
        if method then return method end
        local getter = getters[key]
        if getter then return getter(self) end
        local isMethod, found = resolve(key, false)
        if not found then error(nameOf() .. " has no member '" .. tostring(key) .. "'", 2) end
        if isMethod then
            methods[key] = found
            return found
        end
        getters[key] = found
        return found(self)
    end

    function meta.__newindex(self, key, value)
        local setter = setters[key]
        if not setter then
            local _, found = resolve(key, true)
            if not found then
                local known = resolve(key, false)
                error(nameOf() .. "." .. tostring(key) .. (known == nil and " does not exist" or " can't be written"), 2)
            end
            setters[key] = found
            setter = found
        end
        return setter(self, value)    -- a tail call, so that errors name the line that writes
    end

    meta.__eq = isSame
    meta.__tostring = nameOf
    return meta
end
)lua";

/// Routines: script functions that run over several frames.
inline constexpr const char* routineScript = R"lua(
local report = ...
local running, added = {}, {}
local gameTime, frame = 0, 0
local resume, status, yield, isYieldable = coroutine.resume, coroutine.status, coroutine.yield, coroutine.isyieldable
local traceback = debug.traceback

local function step(routine, ...)
    local isGood, waitTime, waitFrame = resume(routine.thread, ...)
    if not isGood then
        routine.isStopped = true
        local isText, text = pcall(tostring, waitTime)
        report(traceback(routine.thread, isText and text or "an error without a text"), routine.call)
    elseif status(routine.thread) == "dead" then
        routine.isStopped, routine.call = true    -- scripts may keep the routine
    else
        -- Scripts may also yield by themselves, with any values.
        routine.time = type(waitTime) == "number" and waitTime or 0
        routine.frame = type(waitFrame) == "number" and waitFrame or frame + 1
    end
end

-- Runs the first step at once. StopRoutine takes the result.
function StartRoutine(call, ...)
    local routine = { thread = coroutine.create(call), call = call }
    added[#added + 1] = routine
    step(routine, ...)
    return routine
end

function StopRoutine(routine)
    if routine then routine.isStopped = true end
end

local function wait(name, untilTime, untilFrame)
    if not isYieldable() then error(name .. " works only in StartRoutine, and not in a callback inside it", 3) end
    yield(untilTime, untilFrame)
end
function WaitSeconds(seconds) wait("WaitSeconds", gameTime + seconds, frame + 1) end
function WaitFrames(count) wait("WaitFrames", 0, frame + (count or 1)) end

local function stop(list)
    for i = 1, #list do list[i].isStopped = true end
end
local function stopAll()
    stop(running)
    stop(added)
end

local function update(frameTime)
    gameTime, frame = gameTime + frameTime, frame + 1
    for i = 1, #added do running[#running + 1] = added[i] end
    added = {}
    local kept = 0
    for i = 1, #running do
        local routine = running[i]
        if not routine.isStopped and gameTime >= routine.time and frame >= routine.frame then step(routine) end
        if not routine.isStopped then
            kept = kept + 1
            running[kept] = routine
        end
    end
    for i = #running, kept + 1, -1 do running[i] = nil end
end

return update, stopAll
)lua";

}    // namespace engine::lua
