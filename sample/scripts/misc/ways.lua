-- Finds ways across the current map, around houses, water and closed gates. The builder calculates which cells are walkable.
local ways = {}
local grid    -- reused for all maps
local map

-- Switches to another map of `map_list`.
function ways.Open(newMap)
    map, grid = newMap, grid or GridFindWay()
    grid:LoadData(map.scene, map.width, map.height, "", map.walkable)
end

local function CellAt(x, z) return math.floor((x - map.x) / map.cellSize), math.floor((z - map.z) / map.cellSize) end
local function PlaceOf(column, row)
    return Vector3(map.x + (column + 0.5) * map.cellSize, 0, map.z + (row + 0.5) * map.cellSize)
end

-- Returns the places to walk to, in order. If the goal is not walkable, the way leads to the nearest walkable place. Empty when
-- there is no way.
function ways.Find(from, x, z)
    local startX, startY = CellAt(from.x, from.z)
    local column, row = CellAt(x, z)
    local endX, endY = grid:FindNearestValidPoint(column, row, map.width)
    startX, startY = grid:FindNearestValidPoint(startX, startY, 3)
    local places = {}
    if grid:FindWay(startX, startY, endX, endY) then
        grid:GenerateInflexPoints(0)
        for index = 1, grid:GetPathLenth() - 1 do places[index] = PlaceOf(grid:GetPathPoint(index)) end
    elseif startX ~= endX or startY ~= endY then
        return places
    end
    -- Cells are coarse, so the last step goes to the exact goal if its cell is walkable.
    places[math.max(#places, 1)] = endX == column and endY == row and Vector3(x, 0, z) or PlaceOf(endX, endY)
    return places
end

-- Closes or opens the cells on a line from one place to another.
function ways.Block(from, to, isClosed)
    local steps = math.ceil((to - from).magnitude / map.cellSize * 2)
    for step = 0, steps do
        local place = Vector3.Lerp(from, to, step / steps)
        local column, row = CellAt(place.x, place.z)
        if isClosed then grid:SetBlock(column, row) else grid:RevertBlock(column, row) end
    end
end

return ways
