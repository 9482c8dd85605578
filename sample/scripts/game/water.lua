-- The sea around the isle. It mirrors the isle and its sky at the better quality levels.
local assets = require "assets"
local world = require "world"

local water = {}
local sea

-- On other maps it is only switched off: whoever comes back must not see the isle lie on dry sand until it has arrived.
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
