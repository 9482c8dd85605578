-- The gate between the village and the jetty. A tap opens or shuts it, and all people who are walking find new ways.
local control = require "control"
local people = require "people"
local ways = require "ways"
local world = require "world"

local gate = {}
-- The wings of the gate; true for those that are visible while it is shut.
local wings = {gate = true, gate_end = true, gate_open = false, gate_open_end = false}
local taps = {}     -- the tap target of each wing
local isShut

local function Shut(isNow)
    isShut = isNow
    RSceneEngine.SetLinkTransformActive("gate", isShut)
    RSceneEngine.SetLinkTransformActive("gate_open", not isShut)
    for wing, tap in pairs(taps) do tap:SetClickable(wings[wing] == isShut) end
    ways.Block(world.Find("gate").position, world.Find("gate_end").position, isShut)
    people.FindNewWays()
end

function gate.Toggle() Shut(not isShut) end

local function ListenToTaps(name)
    local target = world.Add("effects/tap", "target")    -- removed with the map
    if not target then return end
    local wing = world.Find(name)    -- it extends from its hinge to the right
    target.transform.position, target.transform.rotation = wing:TransformPoint(Vector3(1.55, 0, 0)), wing.rotation
    taps[name] = control.Cover(target, Vector3(3.1, 1.4, 0.4), gate.Toggle)
    taps[name]:SetClickable(wings[name] == isShut)
end

-- Call it when another map is shown.
function gate.Open()
    taps = {}
    if not world.Find("gate") then return end
    Shut(false)
    for name in pairs(wings) do StartRoutine(ListenToTaps, name) end
end

return gate
