-- In profile mode the figures of the client lie over all screens, and so does the window of the profiles.
local screens = require "screens"

local figures = {}

function figures.Open()
    if not WebGLChannelAgent.IsOpenProfile() then return end
    screens.Adopt(Engine.SceneObject.FindByPath("GameRoot/ProfileWindow"))
    local screen = screens.Open("figures")
    ShowFPS.SetSwich("true")
    if not screen then return end
    repeat WaitFrames() until screens.IsShown("isle") and not screens.IsShown("login")
    screen:Find("Safe/Lines").transform.anchoredPosition = Vector2(0, 300)    -- over the ground, where the least is hidden
end

return figures
