-- All that was said on the isle, the newest at the bottom. Each line is as high as its words want.
local screens = require "screens"

local talks = {}
local lines = {}    -- {text = , height = }; the height is found when somebody looks
local screen, list, ruler

-- Called with the text of each row that is shown, to listen to its links.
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
        while #lines > 200 do table.remove(lines, 1) end    -- nobody is reading them
        return
    end
    local isAtEnd = list.scrollPosition > list.scrollSize - 5    -- whoever reads older lines is left in peace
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
