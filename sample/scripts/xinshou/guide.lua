-- Shows a spotlight on a button, with a few words, until the player touches the screen or twelve seconds have passed.
local assets = require "assets"
local screens = require "screens"

local guide = {}

-- Call it in a routine. `name` is a part of the open `screen`. Waits while `isBusy(screen)` says that something covers the
-- screen.
function guide.Show(screen, name, words, isBusy)
    local light = assets.Create("uis/screens", "guide", Engine.SceneObject.FindByPath("GameRoot/UILayer").transform)
    if not light then return end
    light:SetActive(false)
    while isBusy(screen) do WaitFrames() end
    light:SetActive(true)
    screens.SetText(light, "Words", words)
    local mask = screens.Part(light, "Light", "GuideMask")
    mask.uiRect, mask.rootRect = screens.Find(screen, name).transform, screen.transform
    mask.cam = screen:GetComponent("Canvas").worldCamera
    local latest, shape = Engine.Time.time + 12, nil
    while Engine.Time.time < latest and Engine.Input.touchCount == 0 and not isBusy(screen) do
        local now = Engine.Screen.width / Engine.Screen.height
        if now ~= shape then mask:DoChangeEffect() end    -- also after the device was rotated, which moves the button
        shape = now
        WaitFrames()
    end
    assets.Release(light)
end

return guide
