-- What buttons do when they are pressed, and the three kinds of joysticks.
return function(page)
    local clicks, below = 0, page:Find("Below")
    below:GetComponent("Button"):AddClickListener(function()
        clicks = clicks + 1
        below:Find("Label"):GetComponent("Text").text = clicks .. " clicks"
    end)

    if not Engine.SceneObject.FindByPath("Gestures") then Engine.SceneObject("Gestures"):AddComponent("TouchGestures") end
    local joystick, offset = page:Find("Stick"):GetComponent("UIJoystick"), page:Find("Offset"):GetComponent("Text")
    joystick:SetDynamicRange(Engine.Screen.width, Engine.Screen.height * 0.3)
    joystick:AddDragUpdateListener(function(x, y) offset.text = ("%.0f, %.0f"):format(x, y) end)
    joystick:AddIsTouchedListener(function(isTouched, finger)
        if not isTouched then offset.text = "" end
    end)
    page:Find("Choice"):GetComponent("DropdownEx").onValueChanged:AddListener(function(index)
        joystick.isAutoFade = index == 1
        joystick.mode = index
        page:Find("Stick/Root"):SetActive(index ~= 1)
    end)
end
