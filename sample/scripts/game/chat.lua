-- The chat of the isle: the latest lines, and the panel with the emojis. Markup that players type is shown as plain text, with
-- two exceptions: emojis such as [smile], and finds such as {Amber}.
local finds = require "finds"
local message = require "message"
local screens = require "screens"
local talks = require "talks"

local chat = {}
local screen
local lines = {}       -- the visible ones, the oldest first
local highest = 130    -- units: three rows; more would cover the player
local emojis = {"smile", "laugh", "wink", "love", "cool", "sad", "wow", "heart", "star", "sun", "fish", "shell", "boat", "flags"}

local numbers = {}    -- the number of each find, by name
for number, find in ipairs(finds) do numbers[find.name] = number end

local function Link(number, text) return ("<button><%d>%s</button>"):format(number, text) end

-- An EmojiText does not break lines at spaces. The invisible character after each space allows a line break there.
local function Wrap(text) return (text:gsub(" ", " \226\128\139")) end

-- Disables all tags that a player has typed. Each find is replaced by the result of `show`, which gets its number and name.
local function Clean(text, show)
    return (text:gsub("<", "＜"):gsub("{([^{}]*)}", function(name) return numbers[name] and show(numbers[name], name) end))
end

function chat.Plain(text) return Clean(text, function(_, name) return name end) end

local function WithLinks(text)
    return Clean(text, function(number, name) return "<color=#8fe0ff><line>" .. Link(number, name) .. "</line></color>" end)
end

-- Places the lines above the open emoji panel. On tall screens they are always that high, above the controls for the thumbs.
local function PlaceLines()
    local isHigh = screens.Find(screen, "Picker").activeSelf or screen.transform.rect.height > 1300
    screens.Find(screen, "Talk").transform.anchoredPosition = Vector2(0, isHigh and 356 or 118)
end

-- Keeps the lines in place when the device is rotated.
local function KeepPlace()
    while true do
        PlaceLines()
        WaitFrames()
    end
end

local function ShowLines()
    local text = screens.Part(screen, "Lines", "EmojiText")
    text.text = table.concat(lines, "\n")
    while #lines > 1 and text:GetRectSize().y > highest do
        table.remove(lines, 1)
        text.text = table.concat(lines, "\n")
    end
    screens.Find(screen, "Talk"):SetActive(#lines > 0)
end

function chat.Show(line)
    line = Wrap(line)
    talks.Add(line)
    lines[#lines + 1] = line
    ShowLines()
    StartRoutine(function()
        WaitSeconds(20)
        if lines[1] ~= line then return end    -- newer lines have already replaced it
        table.remove(lines, 1)
        ShowLines()
    end)
end

-- Hides a line early. It stays in the list of talks.
function chat.Hide(line)
    line = Wrap(line)
    for number, shown in ipairs(lines) do
        if shown == line then
            table.remove(lines, number)
            return ShowLines()
        end
    end
end

-- Adds words that are not meant for the player. They only appear in the list of talks.
function chat.Overhear(name, text) talks.Add("<color=#9fc4cf>" .. name .. "</color>  " .. Wrap(text)) end

function chat.ShowTalk(speaker, name, text)
    chat.Show("<color=#ffd98a>" .. chat.Plain(name) .. "</color>  " .. WithLinks(text))
    speaker:Say(Wrap(chat.Plain(text)))
end

-- ---- The panel

local function Insert(text)
    local field = screens.Part(screen, "Words", "InputField")
    local before = field.text
    field.text = before .. text
    if field.text ~= before .. text then field.text = before end    -- the field has shortened the text, so insert nothing
end

local function SetOpen(isOpen)
    screens.Find(screen, "Picker"):SetActive(isOpen)
    PlaceLines()
end

local function FillPicker()
    local pictures, names = {}, {}
    local text = screens.Part(screen, "Emojis", "EmojiText")
    for number, emoji in ipairs(emojis) do
        pictures[number] = Link(number, "[" .. emoji .. "]")
        text:AddClickListener(function() Insert("[" .. emoji .. "]") end, number)
    end
    text.text = Wrap(table.concat(pictures, " "))

    text = screens.Part(screen, "Finds", "EmojiText")
    for number, find in ipairs(finds) do
        names[number] = "<line>" .. Link(number, find.name) .. "</line>"
        text:AddClickListener(function() Insert("{" .. find.name .. "}") end, number)
    end
    text.text = "Show a find:   " .. table.concat(names, "   ")
end

function chat.Open(isle)
    screen = isle
    FillPicker()
    SetOpen(false)
    StartRoutine(KeepPlace)
    screens.OnClick(screen, "Pick", function() SetOpen(not screens.Find(screen, "Picker").activeSelf) end)
    function talks.OnRow(text)
        for number, find in ipairs(finds) do
            text:AddClickListener(function() StartRoutine(message.Ask, find.name, find.text, "Nice") end, number)
        end
    end
    talks.OnRow(screens.Part(screen, "Lines", "EmojiText"))
end

return chat
