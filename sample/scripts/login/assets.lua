-- Things from the bundles. These functions wait until the thing is there, so call them in a routine (StartRoutine). They
-- answer nil when it can't be had.
local assets = {}

-- Nobody sees what is in here: things wait in it until their routine goes on, or they would be seen unfinished.
local hall = Engine.SceneObject("Hall")
hall.transform:SetParent(GameRoot.Instance.transform, false)    -- the first map takes the place of all that has no parent
hall:SetActive(false)

local function WaitFor(request)
    local isDone, result = false, nil
    request(function(_, thing) isDone, result = true, thing end)
    while not isDone do WaitFrames() end
    return result
end

-- An instance of a template, below the parent (a transform) if there is one.
function assets.Create(bundle, name, parent)
    local instance = WaitFor(function(done)
        -- With the meshes and textures that it fetches for itself.
        local id = SceneObjects.CreateAndAttachInId(StringPool.LuaStringToId(bundle), StringPool.LuaStringToId(name .. ".template"),
                                                    true, done, LoadPriority.High, hall.transform)
        if id == 0 then done(0, nil) end
    end)
    if instance then instance.transform:SetParent(parent, false) end
    return instance
end

-- Gives an instance back. The client keeps it for the next one who wants the same.
function assets.Release(instance)
    if instance then SceneObjects.ReleaseInObj(instance) end
end

-- Anything else: a material, a texture ...
function assets.Load(bundle, name, type)
    return WaitFor(function(done) AssetLoadPools.LoadAsset(bundle, name, type, done, LoadPriority.High, true) end)
end

return assets
