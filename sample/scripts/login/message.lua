-- The message box: asks the player a question and waits for the answer.
local screens = require "screens"

local message = {}
local question = 0    -- the number of the current question
local listener = function() end

-- Calls the function with true when a question is shown, and with false when it is answered or replaced.
function message.OnAsk(call) listener = call end

-- Returns true for the right button (`yes`). Without `no` there is no left button. A new question replaces an older one, which
-- then returns false. Nil if the question can't be shown.
function message.Ask(title, text, yes, no)
    local screen = screens.Open("message")
    if not screen then return nil end
    screens.SetText(screen, "Title", title)
    screens.SetText(screen, "Text", text)
    screens.SetText(screen, "YesLabel", yes)
    screens.SetText(screen, "NoLabel", no or "")
    screens.Find(screen, "No"):SetActive(no ~= nil)
    screens.Find(screen, "Yes").transform.anchoredPosition = Vector2(no and 136 or 0, 84)

    local tell = listener    -- the same listener must get both calls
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
