-- Effects between the pictures of a screen, and a flat figure.
return function(page)
    local slide, group = page:Find("Window/Slide"), page:Find("Lasting"):GetComponent("CanvasGroup")
    StartRoutine(function()
        while page.activeInHierarchy do
            local time = Engine.Time.realTime
            slide.transform.anchoredPosition = Vector2(380 * math.sin(time * 0.7), 0)
            group.alpha = 0.6 + 0.4 * math.sin(time)
            WaitFrames()
        end
        Engine.Time.scale = 1
    end)
    page:Find("Freeze"):GetComponent("Button"):AddClickListener(function()
        Engine.Time.scale = 1 - Engine.Time.scale
    end)

    -- Three strokes, then it sits down again; and it blinks whenever the tail has moved.
    local state, strokes = page:Find("Bird"):GetComponent("SkeletonGraphic").state, 0
    state.onEvent = function(_, event)
        strokes = strokes + 1
        if strokes % 3 == 0 then state:Queue(0, "sit", true) end
    end
    page:Find("Fly"):GetComponent("Button"):AddClickListener(function()
        state:Play(0, "fly", true)
        state:Play(1, "blink")
    end)
end
