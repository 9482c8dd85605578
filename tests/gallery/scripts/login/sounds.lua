-- One bell, rung in different ways: a button for each.
local assets = require "assets"

local ways = {
    {name = "left", place = Vector3(-1, 0, 0)},
    {name = "right", place = Vector3(1, 0, 0)},
    {name = "ahead", place = Vector3(0, 0, 1)},
    {name = "far away", place = Vector3(0, 0, 6)},
    {name = "higher", place = Vector3(0, 0, 1), pitch = 2},
    {name = "in a second", place = Vector3(0, 0, 1), delay = 1},
    {name = "again and again", place = Vector3(0, 0, 1), isLooping = true},
}

return function(page)
    local ears = page:Find("Ears").transform
    local bell = page:Find("Ears/Bell"):GetComponent("AudioSource")
    local list = page:Find("Ways").transform
    if list.childCount > 0 then return end    -- the client keeps a page that was left, and shows it again as it was
    for _, way in ipairs(ways) do
        local button = assets.Create("gallery", "button", list)
        button.name = way.name
        button:Find("Label"):GetComponent("Text").text = way.name
        button:GetComponent("Button").onClick:AddListener(function()
            bell.transform.position = ears.position + way.place    -- in the world: the page itself is scaled
            bell.pitch = way.pitch or 1
            bell.isLooping = way.isLooping or false
            bell:PlayDelayed(way.delay or 0)
        end)
    end
end
