-- What the ground shows besides the map: the meadow, and a ring where the player taps.
local assets = require "assets"
local world = require "world"

local ground = {}

-- The meadow of the isle. It may grow late; nobody waits for it. The grass bends away from the player.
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
