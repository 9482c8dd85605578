-- Figures in windows: one stands on each stage, turns as the player drags it, and has its shadow and a glitter about its feet.
local assets = require "assets"
local people = require "people"

local stage = {}
local Stage = {}
Stage.__index = Stage

local uiQuality = 3    -- of materials: those for screens
local open = {}        -- stages, the newest one last

-- Their light shines while there are any. Only one can have a shadow: the one in front.
local function Light()
    Engine.SceneObject.FindByPath("GameRoot/UI3DModelLight"):SetActive(#open > 0)
    for i, each in ipairs(open) do
        for _, part in ipairs(each.thing and {"Shadow", "Top"} or {}) do each.thing:Find(part):SetActive(i == #open) end
    end
end

-- What he wears, and then himself.
local function ForEachPart(self, call)
    for _, thing in pairs {self.part, self.body} do call(thing, thing:GetComponent("ActorRender")) end
end

-- Fetches him with all that belongs to him, or what of it can be had.
local function Fetch(self, look, part)
    self.thing = assets.Create("uis/stage", "stage", self.picture)
    if not self.thing or self.isClosed then return end
    local place = self.thing.transform
    -- Far enough behind the window: what lies over it there must not touch the figure.
    place.localPosition, place.localScale = Vector3(0, self.height, self.depth), Vector3(self.size, self.size, self.size)
    self.model, self.table = self.thing:GetComponent("UI3DModel"), place:Find("Turntable")
    Light()
    self.body, self.part = people.Bring(look, part, self.table)
    if not self.body or self.isClosed then return end
    ForEachPart(self, function(_, figure)
        figure:SetIgnorePlaneTest(true)    -- the camera of the world does not see him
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
    if self.table then self.table.localRotation = Quaternion.Euler(0, 180, 0) end    -- for the next one
    assets.Release(self.thing)
end

-- Somebody in the middle of a picture, as soon as he is there: so many units of the screen for each metre, with his feet at that height.
-- `part` is what he wears, if anything.
function stage.Open(picture, size, height, look, part)
    local self = setmetatable({picture = picture.transform, size = size, height = height}, Stage)
    self.depth = #open > 0 and open[#open].depth + 1800 or 300    -- too far from the others to stand in their light
    open[#open + 1] = self
    Light()
    StartRoutine(function()
        Fetch(self, look, part)
        self.isThere = true
        if self.isClosed then PutAway(self) end    -- the player was quick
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
