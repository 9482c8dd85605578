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
        sea = assets.Create("scenes/water", "sea")
        while not sea do    -- a download that failed may succeed later
            WaitSeconds(10)
            sea = assets.Create("scenes/water", "sea")
        end
        sea:SetActive(isIsle)
    end)
end

return water
