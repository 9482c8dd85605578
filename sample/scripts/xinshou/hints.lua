-- Hints for new players. Each is shown only once ever.
local guide = require "guide"
local screens = require "screens"

local windows = {"bag", "message", "mirror", "place", "talks"}    -- hints wait while one of these is shown
local hints = {
    -- Hints with a second value point at that part of the isle's screen.
    {"Your bag is full already.\nTap it to look inside.", "Bag"},
    {"Tap the ground or the map to walk there, or lead with your thumb in the lower left corner."},
    {"The villagers have a word for you, and the pony a saddle."},
    {"Top right: night, the far view, and the way out."},
}

local function IsBusy(screen)
    local veil = screen:GetComponent("CanvasGroup")
    if veil and veil.alpha < 1 then return true end    -- the player is still arriving
    for _, name in ipairs(windows) do
        if screens.IsShown(name) then return true end
    end
    return Engine.SceneObject.FindByPath("GameRoot/ProfileWindow/BackGround").activeInHierarchy    -- the developers' window
end

-- Shows the hints one after the other, with pauses. Those for a part point at it on `screen`; `show` gets the words of the others.
-- Call it in a routine.
function hints.Tell(show, screen)
    for number = WebGLPlayerPrefs.GetInt("hints") + 1, #hints do
        WaitSeconds(3)
        local words, part = unpack(hints[number])
        while IsBusy(screen) do WaitFrames() end
        if part then guide.Show(screen, part, words, IsBusy) else show(words) end
        WebGLPlayerPrefs.SetInt("hints", number)
        if not part then WaitSeconds(5) end    -- time to read it
    end
    WebGLPlayerPrefs.Save()
end

return hints
