-- The joystick: the player walks in its direction, relative to the camera. Another finger can turn the camera meanwhile.
local company = require "company"
local screens = require "screens"
local world = require "world"

local stick = {}
local least = 10        -- units from the middle; less is only a trembling thumb
local stride = 1.6      -- metres to the next place that the player walks to
local longest = 2       -- how many times longer the way to it may be; to a place behind a wall it could lead all around the house
local detours = {0, 40, -40, 75, -75}    -- degrees; lets the player slide along walls
local toldAt = 0        -- when the server was last told the place; at most twice a second

local function Walk(player, x, y)
    local eye = world.GetCamera()
    if Vector2(x, y).magnitude < least then return player:Stop() end
    if not eye.enabled then return end    -- a cutscene moves the player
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

-- Makes the joystick appear under the thumb anywhere in the lower left corner, also after the screen's size has changed.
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
    -- After a journey, the stick does nothing until the thumb is lifted. Otherwise the player could walk straight back.
    local isResting
    world.OnShow(function() isResting = true end)
    joystick:AddDragUpdateListener(function(x, y)
        if not isResting then Walk(player, x, y) end
    end)
    joystick:AddIsTouchedListener(function(isTouched)
        local wasResting = isResting
        isResting = false
        if isTouched or wasResting then return end
        player:Stop()
        company.TellPlace(player.place)
    end)
end

return stick
