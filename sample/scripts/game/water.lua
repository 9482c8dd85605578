-- The sea. It mirrors the isle and its sky at the better quality levels.
local assets = require "assets"

local water = {}

local function Pour() return assets.Create("scenes/water", "sea") end

-- Waits for it, so that nobody comes ashore on dry land.
function water.Show()
    if Pour() then return end
    StartRoutine(function() repeat WaitSeconds(10) until Pour() end)    -- a download that failed may succeed later
end

return water
