-- The camp fire of the isle, and its fireflies at night. They load in the background and appear as soon as they are there.
local world = require "world"

local effects = {}
local swarms = {}
local glow    -- the light of the fire, hardly visible by day
local isNight = false

local meadows = {Vector3(-8, 1.6, -12), Vector3(9, 1.6, -12), Vector3(-17, 1.6, 6)}
local fire = Vector3(-8.6, 0.64, -12.6)

local function GlowNow() return isNight and 1.1 or 0.25 end

local function Place(bundle, name, place, done)
    StartRoutine(function()
        local effect = world.Add(bundle, name)
        if not effect then return end
        effect.transform.position = place
        if done then done(effect) end
    end)
end

-- Adds the effects of the current map.
function effects.Open(isIsle)
    swarms, glow = {}, nil
    if not isIsle then return end
    Place("effects/fire", "campfire", fire, function(burning)
        glow = burning:Find("Light"):GetComponent("Light")
        glow.intensity = GlowNow()
    end)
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
    if not glow then return end
    local light = glow
    local function Shine(now)
        if glow == light then light.intensity = now end    -- the player may have left the map meanwhile
    end
    Tween.Tweens.TweenManager.To(function() return light.intensity end, Shine, GlowNow(), 2.5)
end

return effects
