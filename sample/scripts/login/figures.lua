-- In profile mode the figures of the client lie over all screens.
local screens = require "screens"

local figures = {}

function figures.Open()
    if not WebGLChannelAgent.IsOpenProfile() then return end
    screens.Open("figures")
    ShowFPS.SetSwich("true")
end

return figures
