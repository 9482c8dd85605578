-- The air of outdoor maps: mist over low ground, and the sun's lens flare.
local assets = require "assets"
local world = require "world"

local air = {}
local mist, flare
local place        -- the settings of the current map; nil below ground
local darkness = 0

-- The mist is below the height `top`. It begins at the distance `from` and is densest at `to`, in metres. By day it is thinner.
local places = {
    isle_main = {top = 2.2, from = 18, to = 200, thick = 0.7, day = Color(0.9, 0.95, 0.96), night = Color(0.24, 0.31, 0.48)},
    wood_main = {top = 2.6, from = 12, to = 42, thick = 0.8, day = Color(0.81, 0.88, 0.85), night = Color(0.14, 0.22, 0.3)},
}

local function Update()
    mist.sceneObject:SetActive(place ~= nil)
    if flare then flare:SetActive(place ~= nil and darkness < 0.5) end
    if not place then return end
    mist.heightColor = Color.Lerp(place.day, place.night, darkness)
    mist.heightStart, mist.heightEnd, mist.depthStart, mist.depthEnd = -0.5, place.top, place.from, place.to
    mist.fogDensity = place.thick * (0.6 + 0.4 * darkness)
    mist:SetDirt()
    if not flare then return end
    local sun = RSceneEngine.GetHeroLight().transform
    flare.transform.rotation, flare.transform.position = sun.rotation, sun.forward * -500
end

function air.Open()
    mist = Engine.SceneObject("Mist"):AddComponent("SrpMatHeightFog")
    mist.heightRate, mist.depthRate, mist.fogRate = 1, 1, 0.6
    world.OnShow(function(map)
        place = places[map.name]
        Update()
    end)
    world.OnLight(function(part)
        darkness = part
        Update()
    end)
    StartRoutine(function()    -- in the background: the game goes on without the flare until it arrives
        flare = assets.Create("effects/flare", "sun")
        Update()
    end)
end

return air
