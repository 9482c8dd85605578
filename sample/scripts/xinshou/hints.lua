-- What new players should know. Each hint is shown once, ever.
local hints = {
    "点一下地面，就会走过去。",
    "岛上的人路过时会和你打招呼。",
    "右上角可以入夜、看远景，也可以重新开始。",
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
