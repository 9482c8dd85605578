-- Shows what happens to two fields of the page.
return function(page)
    local field = page:Find("Circles/Listener")
    local listener, said = field:GetComponent("EventTriggerListener"), field:Find("Said"):GetComponent("Text")
    listener:AddPointerDownListener(function() said.text = "Held" end)
    listener:AddDragListener(function(data) said.text = ("Dragged\n%d, %d"):format(data.position.x, data.position.y) end)
    listener:AddPointerUpListener(function() said.text = "Let go" end)

    local below, clicks = page:Find("Below/Left"), 0
    below:GetComponent("Button").onClick:AddListener(function()
        clicks = clicks + 1    -- each click through the glass counts twice
        below:Find("Label"):GetComponent("Text").text = "Clicks: " .. clicks
    end)
end
