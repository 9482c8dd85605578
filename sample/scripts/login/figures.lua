-- In profile mode, the client's performance figures and the window of the profiles are shown in front of all screens.
local screens = require "screens"

local figures = {}

function figures.Open()
    if not WebGLChannelAgent.IsOpenProfile() then return end
    screens.Adopt(Engine.SceneObject.FindByPath("GameRoot/ProfileWindow"))
    local screen = screens.Open("figures")
    ShowFPS.SetSwich("true")
    if not screen then return end
    repeat WaitFrames() until screens.IsShown("isle") and not screens.IsShown("login")
    screen:Find("Safe/Lines").transform.anchoredPosition = Vector2(0, 300)    -- over the ground, where they hide the least
end

return figures
