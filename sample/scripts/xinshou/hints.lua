-- What new players should know. Each hint is shown once, ever.
local guide = require "guide"

local hints = {
    -- A part of the screen of the isle goes with those that show it.
    {"Your bag is full already.\nTap it to look inside.", "Bag"},
    {"Tap the ground or the map to walk there, or lead with your thumb in the lower left corner."},
    {"The villagers have a word for you, and the pony a saddle."},
    {"Top right: night, the far view, and the way out."},
}

-- Tells one hint after the other with `show`, or on `screen`, and leaves some time in between. For a routine.
function hints.Tell(show, screen)
    for number = WebGLPlayerPrefs.GetInt("hints") + 1, #hints do
        WaitSeconds(3)
        local words, part = unpack(hints[number])
        local veil = screen:GetComponent("CanvasGroup")
        while veil and veil.alpha < 1 do WaitFrames() end    -- the player is still arriving
        if part then guide.Show(screen, part, words) else show(words) end
        WebGLPlayerPrefs.SetInt("hints", number)
    end
    WebGLPlayerPrefs.Save()
end

return hints
