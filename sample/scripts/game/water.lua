-- The sea around the isle. It mirrors the isle and its sky at the better quality levels, and goes with its map.
local world = require "world"

local water = {}

function water.Show()
    local here = world.GetScene()
    StartRoutine(function()    -- a download that failed may succeed later
        while world.GetScene() == here and not world.Add("scenes/water", "sea") do WaitSeconds(10) end
    end)
end

return water
