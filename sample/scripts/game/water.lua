-- The sea around the isle. At the better quality levels it reflects the isle and the sky.
local assets = require "assets"
local world = require "world"

local water = {}
local sea

-- On other maps the sea is only hidden. Loading it again would leave the isle on dry sand when the player returns.
function water.Open()
    local isIsle
    world.OnShow(function(map)
        isIsle = map.name == "isle_main"
        if sea then sea:SetActive(isIsle) end
    end)
    StartRoutine(function()
        sea = assets.KeepTrying(function() return assets.Create("scenes/water", "sea") end, function() return true end)
        sea:SetActive(isIsle)
    end)
end

return water
