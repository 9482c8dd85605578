-- The list of everything that was said on the isle, the newest at the bottom. The height of each row depends on its text.
local screens = require "screens"

local talks = {}
local lines = {}    -- {text = , height = }; the height is measured when the list first needs it
local screen, list, ruler

-- Called with the text component of each row that is shown, so that the chat can handle its links. The chat replaces it.
function talks.OnRow(text) end

local function HeightOf(line)
    if not line.height then
        ruler.text = line.text
        line.height = math.ceil(ruler.transform.rect.height) + 12
    end
    return line.height
end

local function GoToEnd() list:JumpToDataIndex(#lines - 1, 1, 1) end

function talks.Add(text)
    lines[#lines + 1] = {text = text}
    if not screen or not screen.activeSelf then
        while #lines > 200 do table.remove(lines, 1) end    -- only while the list is closed, as it would jump
        return
    end
    local isAtEnd = list.scrollPosition > list.scrollSize - 5    -- don't scroll away from older lines that the player is reading
    list:Reload()
    if isAtEnd then GoToEnd() end
end

local function Prepare()
    list = screens.Part(screen, "List", "ListScroller")
    ruler = screens.Part(screen, "Ruler", "EmojiText")
    local source = screens.Part(screen, "List", "ListViewSimpleDelegate")
    source.NumberOfCellsDel = function() return #lines end
    source.CellSizeDel = function(index) return HeightOf(lines[index + 1]) end
    source.CellRefreshDel = function(cell, index)
        local text = cell.sceneObject:Find("Text"):GetComponent("EmojiText")
        text.text = lines[index + 1].text
        talks.OnRow(text)
    end
    screens.OnClick(screen, "Close", function() screens.Hide("talks") end)
end

function talks.Open()
    screen = screens.Open("talks")
    if not screen then return end
    if not list then Prepare() end
    list:Reload()
    GoToEnd()
end

return talks
