-- Travelling between the maps. A place that a map links as "to_wood" leads to the wood; the scale of the place is the distance
-- within which it works. The server decides whether the player may travel.
local arrival = require "arrival"
local chat = require "chat"
local control = require "control"
local maps = require "map_list"
local message = require "message"
local screens = require "screens"
local server = require "server"
local world = require "world"

local travel = {}
local ways = {}    -- the ways from this map: {scene = , place = , reach = }
local last         -- the way on which the player stands
local visits = 0   -- to any map

-- A tap on a door sends the player through it: `goTo` is called with the place where the way begins.
local function ListenToDoor(way, goTo)
    local door = world.Find("door_" .. world.ShortName(way.scene))
    local target = door and world.Add("effects/tap", "target")    -- removed with the map
    if not target then return end
    target.transform.position, target.transform.rotation = door:TransformPoint(Vector3(0, 0, 0.9)), door.rotation
    control.Cover(target, Vector3(2.9, 3.2, 0.4), function() goTo(way.place) end)
end

local function FindWays(goTo)
    ways, last = {}, nil
    for number in pairs(maps) do
        local place = world.Find("to_" .. world.ShortName(number))
        if place then ways[#ways + 1] = {scene = number, place = place.position, reach = place.localScale.x} end
    end
    for _, way in ipairs(ways) do StartRoutine(ListenToDoor, way, goTo) end
end

local function Departure(scene) return "On the way: " .. world.GetTitle(scene) .. "..." end

-- Shows the name of the map for some seconds.
local function ShowTitle()
    visits = visits + 1
    local visit = visits
    while arrival.isDue do WaitFrames() end
    local here = world.GetScene()
    local screen = screens.Open("place")
    if not screen then return end
    screens.SetText(screen, "Title", world.GetTitle(here))
    screens.Find(screen, "Title").name = world.ShortName(here)    -- so that input scripts such as visit.input can wait for it
    local group = screen:GetComponent("CanvasGroup")
    local function Fade(alpha)
        if visit == visits then group.alpha = alpha end    -- the title of the last visit may still be fading
    end
    Fade(1)
    WaitSeconds(3)
    if visit ~= visits then return end
    Tween.Tweens.TweenManager.To(function() return group.alpha end, Fade, 0, 1)
    WaitSeconds(1.2)
    if visit == visits then screens.Hide("place") end
end

-- Call it once a frame with the player's place. If travelling has failed, the player must step off the way and onto it again.
function travel.Update(place)
    local now
    for _, way in ipairs(ways) do
        if (Vector3(way.place.x, place.y, way.place.z) - place).magnitude < way.reach then now = way end
    end
    if now and now ~= last then
        chat.Show(Departure(now.scene))
        travel.Ask(now.scene)
    end
    last = now
end

function travel.Ask(scene) server.Send("Travel", "i", scene) end

-- Called when the server allows the journey. By then the client has downloaded the beginning of the map. The old map stays
-- visible until the new one can be shown.
local function Go(scene)
    server.SetPatient(false)
    if not maps[scene] then return print_error("There is no map of the scene " .. scene) end
    local isThere = world.Open(scene)
    chat.Hide(Departure(scene))
    if not isThere then
        return message.Ask(world.GetTitle(scene), "It is out of reach: some files\ndid not arrive. You stay here.", "OK")
    end
    server.Send("Arrive", "i", scene)
end

function travel.Open(goTo)
    server.On("ChangeScene", "i", function(scene) StartRoutine(Go, scene) end)
    world.OnShow(function() FindWays(goTo) end)
    world.OnShow(function() StartRoutine(ShowTitle) end)
end

return travel
