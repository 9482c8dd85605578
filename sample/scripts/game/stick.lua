-- The joystick: the player walks where it points, seen from the camera. Another finger may turn that meanwhile.
local company = require "company"
local screens = require "screens"
local world = require "world"

local stick = {}
local least = 10        -- units from the middle: a thumb trembles
local stride = 1.6      -- metres, to the next place that he heads for
local longest = 2       -- how much longer than that his way may be: behind a wall it would lead all around the house
local detours = {0, 40, -40, 75, -75}    -- degrees: he goes along a wall
local toldAt = 0        -- the others hear of it twice a second

local function Walk(player, x, y)
    local eye = world.GetCamera()
    if Vector2(x, y).magnitude < least then return player:Stop() end
    if not eye.enabled then return end    -- somebody else leads him, in a scene
    local goal
    for _, aside in ipairs(detours) do
        local way = Quaternion.Euler(0, eye.transform.eulerAngles.y + aside, 0) * Vector3(x, 0, y).normalized * stride
        goal = player:StepTo(player.place.x + way.x, player.place.z + way.z, stride * longest)
        if goal then break end
    end
    if not goal then return player:Stop() end
    if Engine.Time.time < toldAt + 0.5 then return end
    toldAt = Engine.Time.time
    company.TellPlace(goal)
end

-- In the lower left corner it comes to the thumb, also once the screen has another size.
local function KeepArea(joystick)
    while true do
        joystick:SetDynamicRange(Engine.Screen.width * 0.32, Engine.Screen.height * 0.42)
        WaitSeconds(0.5)
    end
end

function stick.Open(player)
    local screen = screens.Open("stick")
    if not screen then return end
    local joystick = screens.Part(screen, "Joystick", "UIJoystick")
    StartRoutine(KeepArea, joystick)
    joystick:AddDragUpdateListener(function(x, y) Walk(player, x, y) end)
    joystick:AddIsTouchedListener(function(isTouched)
        if isTouched then return end
        player:Stop()
        company.TellPlace(player.place)
    end)
end

return stick
