-- Takes scripts that a developer has changed into the running game. They lie in the folder "Game/Lua" of the app, as they lie
-- in the sources: "game/chat.lua".
local reload = {}
local folder = Engine.DeviceFacts.packagePath .. "/Game/Lua/"

local function Load(module) return assert(loadfile(folder .. module:gsub("%.", "/") .. ".lua")) end
local function NameOf(module) return module:match("[^.]*$") end

-- Calls the function with each variable that functions of a module share, those of its inner functions included.
local function ForEachVariable(value, call, seen)
    if type(value) == "table" then
        for _, member in pairs(value) do
            if type(member) == "function" then ForEachVariable(member, call, seen) end
        end
    elseif type(value) == "function" and not seen[value] and debug.getinfo(value, "S").what ~= "C" then
        seen[value] = true
        for i = 1, debug.getinfo(value, "u").nups do
            local name, content = debug.getupvalue(value, i)
            if type(content) == "function" then
                ForEachVariable(content, call, seen)
            else
                call(name, value, i)
            end
        end
    end
end

-- The new functions take the places of the old ones. Variables that the file leaves empty keep what they hold in the game.
function reload.Update(module)
    local old, new = package.loaded[NameOf(module)], Load(module)(NameOf(module))
    if type(old) ~= "table" or type(new) ~= "table" then return end    -- its functions are global
    local variables = {}
    ForEachVariable(old, function(name, func, i) variables[name] = {func, i} end, {})
    ForEachVariable(new, function(name, func, i)
        local _, content = debug.getupvalue(func, i)
        local isEmpty = content == nil or type(content) == "table" and next(content) == nil
        if isEmpty and variables[name] then debug.upvaluejoin(func, i, unpack(variables[name])) end
    end, {})
    for name, member in pairs(new) do old[name] = member end
end

-- Starts the game over with the changed scripts, "game.chat|game.bag|", in place of those that are downloaded.
function reload.Restart(modules)
    ClientUtil.CacheData("changed scripts", (ClientUtil.GetCacheData("changed scripts") or "") .. modules)
    GameRoot.Instance:Restart()
end

for module in (ClientUtil.GetCacheData("changed scripts") or ""):gmatch("[^|]+") do
    package.preload[NameOf(module)] = function(...) return Load(module)(...) end
end

return reload
