-- A node that is used and reset, a picture with several sprites, and a name that follows.
return function(page)
    local node = page:Find("Node")
    node:GetComponent("Button"):AddClickListener(function()
        node:Find("Mark"):SetActive(true)
        node:Find("Label").transform.anchoredPosition = Vector2(-40, 10)
        node:Find("Label"):GetComponent("Text").text = "Used"
    end)
    page:Find("Reset"):GetComponent("Button"):AddClickListener(function()
        NodeTemplateList.ResetNode(node, page:Find("Pattern"))
        node:SetActive(true)    -- the pattern is hidden
    end)

    local shown, switch = 0, page:Find("Switch")
    switch:GetComponent("EventTriggerListener"):AddPointerClickListener(function()
        shown = (shown + 1) % 3
        switch:GetComponent("UISpriteSwitch"):Select(shown)
    end)

    local walker = page:Find("Walker")
    StartRoutine(function()
        while page.activeInHierarchy do
            local time = Engine.Time.time
            walker.transform.anchoredPosition = Vector2(220 * math.sin(time), -840 + 60 * math.sin(2 * time))
            walker:SetActive(time % 5 < 4)    -- its name is hidden with it
            WaitFrames()
        end
    end)
end
