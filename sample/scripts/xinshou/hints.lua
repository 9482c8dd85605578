-- What new players should know. Each hint is shown once, ever.
local hints = {
    "Tap the ground or the map to walk there.",
    "The villagers have a word for you, and the pony a saddle.",
    "Top right: night, the far view, and the way out.",
}

-- Calls `show` with one hint after the other, and some time in between. For a routine.
function hints.Tell(show)
    for number = WebGLPlayerPrefs.GetInt("hints") + 1, #hints do
        WaitSeconds(3)
        show(hints[number])
        WebGLPlayerPrefs.SetInt("hints", number)
    end
    WebGLPlayerPrefs.Save()
end

return hints
