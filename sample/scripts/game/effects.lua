-- Smoke over the chimneys, the camp fire, and fireflies at night. They come when they have arrived; nobody waits for them.
local assets = require "assets"

local effects = {}
local swarms = {}
local isNight = false

local chimneys = {Vector3(-11.8, 6.05, 2.27), Vector3(0.47, 5.95, 13.02), Vector3(10.15, 6.05, 9.25), Vector3(-11.53, 5.95, -7.78)}
local meadows = {Vector3(-8, 1.6, -12), Vector3(9, 1.6, -12), Vector3(-17, 1.6, 6)}
local fire = Vector3(-8.6, 0.64, -12.6)

local function Place(bundle, name, place, done)
    StartRoutine(function()
        local effect = assets.Create(bundle, name)
        if not effect then return end
        effect.transform.position = place
        if done then done(effect) end
    end)
end

function effects.Light()
    Place("effects/fire", "campfire", fire)
    for _, place in ipairs(chimneys) do Place("effects/smoke", "chimney", place) end
    for _, place in ipairs(meadows) do
        Place("effects/fireflies", "fireflies", place, function(swarm)
            swarms[#swarms + 1] = swarm
            swarm:SetActive(isNight)
        end)
    end
end

function effects.SetNight(isNow)
    isNight = isNow
    for _, swarm in ipairs(swarms) do swarm:SetActive(isNight) end
end

return effects
