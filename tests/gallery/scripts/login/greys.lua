-- Greying a panel, a button, and a skill that is not ready again.
local assets = require "assets"

return function(page)
    local grey, sweep = assets.Load("gallery", "grey.mat", "Material"), assets.Load("gallery", "sweep.mat", "Material")
    for part, type in pairs {Panel = "UIGrey", Buy = "UIButtonGrey"} do
        local switch = page:Find(part):GetComponent(type)
        page:Find(part):GetComponent("Button"):AddClickListener(function() switch:SetIsGrey(not switch:GetIsGrey(), grey) end)
    end
    StartRoutine(function()
        local skill = page:Find("Skill"):GetComponent("V9Grey")
        while page.activeInHierarchy do
            skill:SetPercent(1 - Engine.Time.time % 4 / 4, sweep)
            WaitFrames()
        end
    end)
end
