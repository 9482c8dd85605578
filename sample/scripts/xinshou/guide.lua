-- A spotlight on a button, with a few words, until the player presses it or touches something else.
local assets = require "assets"
local screens = require "screens"

local guide = {}

-- For a routine. `screen` is the open one with the part `name`. It waits while `isBusy` says that something lies over that.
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
        if now ~= shape then mask:DoChangeEffect() end    -- also once the player has turned his device: the button lies elsewhere
        shape = now
        WaitFrames()
    end
    assets.Release(light)
end

return guide
