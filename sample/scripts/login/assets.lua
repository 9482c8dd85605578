-- Loads assets from the bundles. These functions wait until the asset is there, so call them in a routine (StartRoutine). They
-- return nil when it fails to load.
local assets = {}

-- An inactive parent for new instances, so that they stay invisible until the routine that has asked for them has set them up.
local hall = Engine.SceneObject("Hall")
hall.transform:SetParent(GameRoot.Instance.transform, false)    -- the first map removes all objects without a parent
hall:SetActive(false)

local function WaitFor(request)
    local isDone, result = false, nil
    request(function(_, thing) isDone, result = true, thing end)
    while not isDone do WaitFrames() end
    return result
end

-- Creates an instance of a template. `parent` is a transform, or nil. The client reuses released instances, with all that scripts
-- have changed below their root; with `isNew`, it creates a new one, and destroys it when it is released.
function assets.Create(bundle, name, parent, isNew)
    local instance = WaitFor(function(done)
        -- This call also waits for the meshes and textures that the instance loads by itself.
        local id = SceneObjects.CreateAndAttachInId(StringPool.LuaStringToId(bundle), StringPool.LuaStringToId(name .. ".template"),
                                                    not isNew, done, LoadPriority.High, hall.transform)
        if id == 0 then done(0, nil) end
    end)
    if instance then instance.transform:SetParent(parent, false) end
    return instance
end

-- Does nothing for nil, so it can be called with what `Create` has returned.
function assets.Release(instance)
    if instance then SceneObjects.ReleaseInObj(instance) end
end

-- Loads any other asset, such as a material or a texture.
function assets.Load(bundle, name, type)
    return WaitFor(function(done) AssetLoadPools.LoadAsset(bundle, name, type, done, LoadPriority.High, true) end)
end

-- Calls `load` again while it returns nil, as a download that failed may succeed later. The pauses grow, so that a missing file
-- costs the server little. Ends with nil when `isWanted` returns false.
function assets.KeepTrying(load, isWanted)
    local thing, pause = load(), 5
    while not thing do
        WaitSeconds(pause)
        pause = math.min(pause * 2, 60)
        if not isWanted() then return nil end
        thing = load()
    end
    return thing
end

return assets
