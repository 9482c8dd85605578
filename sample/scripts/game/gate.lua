-- The gate between the village and the jetty. Who taps on it opens or shuts it, and people look for other ways.
local people = require "people"
local ways = require "ways"

local gate = {}
local isHere = false    -- the map that shows has one
local isShut

local function Shut(isNow)
    isShut = isNow
    RSceneEngine.SetLinkTransformActive("gate", isShut)
    RSceneEngine.SetLinkTransformActive("gate_open", not isShut)
    local from, to = RSceneEngine.GetLinkTransform("gate"), RSceneEngine.GetLinkTransform("gate_end")
    ways.Block(from.transform.position, to.transform.position, isShut)
    people.FindNewWays()
end

-- For a map that has just taken the place of the last one.
function gate.Open()
    isHere = RSceneEngine.GetLinkTransform("gate") ~= nil
    if isHere then Shut(false) end
end

-- Whether the thing that was tapped is the gate; then it has been opened or shut.
function gate.Tap(thing)
    if not isHere or thing.tag ~= "gate" then return false end    -- that of the next map may stand there already
    Shut(not isShut)
    return true
end

return gate
