-- Figures in windows. Each stage shows one figure, which can be turned, with a shadow and a glitter around its feet.
local assets = require "assets"
local people = require "people"

local stage = {}
local Stage = {}
Stage.__index = Stage

local uiQuality = 3    -- the quality of materials for figures in screens
local open = {}        -- the open stages, the newest last

-- Switches the stages' light on while any stage is open. Only one stage can have a shadow: the newest, which is in front.
local function Light()
    Engine.SceneObject.FindByPath("GameRoot/UI3DModelLight"):SetActive(#open > 0)
    for i, each in ipairs(open) do
        for _, part in ipairs(each.thing and {"Shadow", "Top"} or {}) do each.thing:Find(part):SetActive(i == #open) end
    end
end

-- Calls the function for the clothes, and then for the figure itself.
local function ForEachPart(self, call)
    for _, thing in pairs {self.part, self.body} do call(thing, thing:GetComponent("ActorRender")) end
end

-- Loads the stage, the figure and its clothes. Parts that fail to load are left out.
local function Fetch(self, look, part)
    self.thing = assets.Create("uis/stage", "stage", self.picture)
    if not self.thing or self.isClosed then return end
    local place = self.thing.transform
    -- Far enough behind the window that nothing in front of the window intersects the figure.
    place.localPosition, place.localScale = Vector3(0, self.height, self.depth), Vector3(self.size, self.size, self.size)
    self.model, self.table = self.thing:GetComponent("UI3DModel"), place:Find("Turntable")
    Light()
    self.body, self.part = people.Bring(look, part, self.table)
    if not self.body or self.isClosed then return end
    ForEachPart(self, function(_, figure)
        figure:SetIgnorePlaneTest(true)    -- or the figure is culled, as the world's camera does not see it
        figure:SetMaterialQuality(uiQuality)
        figure:SetUseMeshLODLevel(0)
        figure:SetIsUseLODCulling(false, 0)
    end)
    self.glitter = Engine.SceneObject("Glitter", self.body)
    local effect = self.glitter:AddComponent("SceneObjectAttach")
    effect.BundleName, effect.AssetName = "effects/glitter", "glitter"
    self.model:OnAddSceneObject(self.body)
    self.model:SetIsGrey(self.isStone == true)
    self.thing:Find("Shadow"):GetComponent("UI3DShadow"):SetTarget(self.body.transform)
end

local function PutAway(self)
    if self.glitter then
        self.model:OnRemoveSceneObject(self.body)
        Engine.SceneObject.Destroy(self.glitter)
    end
    if self.part then self.part:GetComponent("Bones"):UnBindBones() end
    ForEachPart(self, function(thing, figure)
        figure:Clear()
        assets.Release(thing)
    end)
    if self.table then self.table.localRotation = Quaternion.Euler(0, 180, 0) end    -- the stage is reused for the next figure
    assets.Release(self.thing)
end

-- Shows a figure in the middle of a picture as soon as it has loaded. `size` is in screen units per metre, and `height` is that
-- of the feet. `part` names the clothes; nil for none.
function stage.Open(picture, size, height, look, part)
    local self = setmetatable({picture = picture.transform, size = size, height = height}, Stage)
    self.depth = #open > 0 and open[#open].depth + 1800 or 300    -- so far apart that stages don't shade each other
    open[#open + 1] = self
    Light()
    StartRoutine(function()
        Fetch(self, look, part)
        self.isThere = true
        if self.isClosed then PutAway(self) end    -- the stage was closed while loading
    end)
    return self
end

function Stage:Turn(degrees)
    if self.table then self.table:Rotate(0, degrees, 0) end
end

function Stage:SetIsStone(isStone)
    self.isStone = isStone
    if self.model then self.model:SetIsGrey(isStone) end
end

function Stage:Wave()
    local body = self.body
    if not self.isThere or not body then return end
    body:GetComponent("ActorRender"):PreActiveAnimationClip("villager_wave.clip", false, function()
        body:GetComponent("Animator"):SetTrigger("wave")
    end)
end

function Stage:Close()
    self.isClosed = true
    for i, each in ipairs(open) do
        if each == self then table.remove(open, i) break end
    end
    Light()
    if self.isThere then PutAway(self) end
end

return stage
