-- The small map in the corner. It shows where the player is. A tap on it sends him to that place.
local assets = require "assets"
local screens = require "screens"

local minimap = {}
local shown, picture, dot

-- Shows a map of `map_list`. `GoTo` is called with the place of each tap. Call it in a routine.
function minimap.Open(map, GoTo)
    shown = map
    local screen = screens.Open("minimap")
    picture, dot = screens.Part(screen, "Picture", "RawImage"), screens.Find(screen, "Dot").transform
    screens.OnClick(screen, "Picture", function()
        local rectangle, camera = picture.sceneObject.transform, screen:GetComponent("Canvas").worldCamera
        local _, point = Engine.RectTransformUtility.ScreenPointToLocalPointInRectangle(rectangle, Engine.Input.mousePosition, camera)
        GoTo(RSceneEngine.TransformMinimapUVToWorld(point / rectangle.sizeDelta.x))
    end)

    picture.enabled = false    -- it still shows the last map
    local texture = assets.KeepTrying(function()
        return assets.Load("scenes/map/" .. map.name:gsub("_main$", "") .. "/minimap", "minimap.png", "Texture")
    end, function() return shown == map end)
    if shown ~= map then return AssetLoadPools.ReleaseInObj(texture) end    -- another map is shown by now
    AssetLoadPools.ReleaseInObj(picture.texture)
    picture.texture, picture.enabled = texture, true
end

function minimap.Update(place)
    if dot then dot.anchoredPosition = RSceneEngine.TransformWorldToMinimapUV(place) * picture.sceneObject.transform.sizeDelta.x end
end

return minimap
