-- The message box: asks the player something and waits for the answer.
local screens = require "screens"

local message = {}
local question = 0    -- the number of the current one
local listener = function() end

-- Calls the function with true for each question that shows, and with false once that is answered or has lost its place.
function message.OnAsk(call) listener = call end

-- True for the right button. Without a text for the left one there is only the right one. A new question takes the place of
-- an older one, which counts as refused.
function message.Ask(title, text, yes, no)
    local screen = screens.Open("message")
    if not screen then return true end
    screens.SetText(screen, "Title", title)
    screens.SetText(screen, "Text", text)
    screens.SetText(screen, "YesLabel", yes)
    screens.SetText(screen, "NoLabel", no or "")
    screens.Find(screen, "No"):SetActive(no ~= nil)
    screens.Find(screen, "Yes").transform.anchoredPosition = Vector2(no and 136 or 0, 84)

    local tell = listener    -- who hears of its begin hears of its end
    tell(true)
    local answer
    question = question + 1
    local mine = question
    screens.OnClick(screen, "Yes", function() answer = true end)
    screens.OnClick(screen, "No", function() answer = false end)
    while answer == nil and question == mine do WaitFrames() end
    if question == mine then screens.Hide("message") end
    tell(false)
    return answer == true
end

return message
