-- Lamps, lit windows and fires glow in the dark.
local assets = require "assets"
local maps = require "map_list"
local skies = require "skies"
local world = require "world"

local glow = {}

-- The glow loads in the background and begins as soon as it is there.
function glow.Open()
    local volume = world.GetCamera().sceneObject:AddComponent("Volume")
    world.OnLight(function(darkness)
        local sky = skies[maps[world.GetScene()].name]
        local shine = sky.day.glow + (sky.night.glow - sky.day.glow) * darkness    -- the brightness of lamps and windows
        volume.weight = math.max(0, (shine - 0.35) / 0.65)
    end)
    StartRoutine(function() volume.profile = assets.Load("misc/bundle", "night.volume", "VolumeProfile") end)
end

return glow
