-- Lists of all kinds. The longest has 100,000 rows of two templates.
local colors = {Color(0.9, 0.5, 0.23, 1), Color(0.28, 0.38, 0.48, 1), Color(0.42, 0.65, 0.3, 1), Color(0.55, 0.66, 0.72, 1)}

local function ShowNumber(index, cell)
    cell:GetComponent("Image").color = colors[index % #colors + 1]
    cell:Find("Label"):GetComponent("Text").text = index + 1
end

-- A list of equal cells beside its `PageViewSimpleDelegate`.
local function Fill(part, kind, count)
    local source, list = part:GetComponent("PageViewSimpleDelegate"), part:GetComponent(kind)
    source.NumberOfCellsDel = function() return count end
    source.CellRefreshDel = ShowNumber
    list:Reload()
    list:JumpToIndex(0, 0, -1)
    return list
end

local function FillRows(page)
    local scroller = page:Find("Rows"):GetComponent("ListScroller")
    local small, large = page:Find("Small"):GetComponent("ListCellView"), page:Find("Large"):GetComponent("ListCellView")
    local source = ListViewDelegate()
    source.numberOfCellsDel = function() return 100000 end
    source.cellViewSizeDel = function(index) return index % 5 == 0 and 72 or 36 end
    source.cellViewDel = function(list, index)
        local cell = list:GetCellView(index % 5 == 0 and large or small)
        ShowNumber(index, cell.sceneObject)
        return cell
    end
    scroller:SetDelegate(source)
    local Type = Scroller.Lists.ListScroller.TweenType
    for name, jump in pairs {First = {0, Type.OutBounce}, Middle = {50000, Type.Immediate}, Last = {99999, Type.InOutCubic}} do
        page:Find("Jumps/" .. name):GetComponent("Button"):AddClickListener(function()
            scroller:JumpToDataIndex(jump[1], 0, 0, true, jump[2], 0.8)
        end)
    end
end

return function(page)
    Fill(page:Find("Pages"), "PageView", 5)
    Fill(page:Find("Grid"), "GridView", 1000)
    local words = Fill(page:Find("Words"), "LinearView", 200)
    words.GetCellSizeDel = function(index) return Vector2(40 + index * 37 % 120, 56) end
    local steps = page:Find("Steps"):GetComponent("ListViewSimpleDelegate")
    steps.NumberOfCellsDel = function() return 9 end
    steps.CellRefreshDel = function(cell, index) ShowNumber(index, cell.sceneObject) end
    FillRows(page)
end
