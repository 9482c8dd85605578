-- Things on the ground that are not part of the map: the meadow, and a ring where the player taps.
local assets = require "assets"
local world = require "world"

local ground = {}

-- Adds the meadow of the isle, which loads in the background. The grass bends away from the player, and on all maps, houses and
-- trees open where they hide him.
function ground.Grow(player)
    StartRoutine(world.Add, "scenes/meadow", "meadow")
    if not player.root:GetComponent("JxGrassPos") then player.root:AddComponent("JxGrassPos") end
end

function ground.ShowTap(place)
    StartRoutine(function()
        local ring = assets.Create("effects/tap", "tap_ring")
        if not ring then return end
        ring.transform.position = place
        WaitSeconds(1)
        assets.Release(ring)
    end)
end

return ground
