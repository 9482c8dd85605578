-- Takes scripts that a developer has changed into the running game. They lie in the folder "Game/Lua" of the app, as they lie
-- in the sources: "game/chat.lua".
local reload = {}
local folder = Engine.DeviceFacts.packagePath .. "/Game/Lua/"

local function Load(module) return assert(loadfile(folder .. module:gsub("%.", "/") .. ".lua")) end
local function NameOf(module) return module:match("[^.]*$") end
local function LoadLater(module) package.preload[NameOf(module)] = function(...) return Load(module)(...) end end

-- Modules also hold functions that others have put there.
local function IsOf(name, func) return debug.getinfo(func, "S").source:match("([^/@]*)%.lua$") == name end

-- Calls the function with each variable that functions of a module share, those of its inner functions included.
local function ForEachVariable(name, value, call, seen)
    if type(value) == "table" then
        for _, member in pairs(value) do
            if type(member) == "function" then ForEachVariable(name, member, call, seen) end
        end
    elseif not seen[value] and IsOf(name, value) then
        seen[value] = true
        for i = 1, debug.getinfo(value, "u").nups do
            local variable, content = debug.getupvalue(value, i)
            if type(content) == "function" then
                ForEachVariable(name, content, call, seen)
            else
                call(variable, value, i)
            end
        end
    end
end

-- The new functions take the places of the old ones. Variables that the file leaves empty keep what they hold in the game.
function reload.Update(module)
    local name = NameOf(module)
    local old = package.loaded[name]
    if old == nil then return LoadLater(module) end
    local new = Load(module)(name)
    if type(old) ~= "table" or type(new) ~= "table" then return end    -- its functions are global
    local variables = {}
    ForEachVariable(name, old, function(variable, func, i) variables[variable] = {func, i} end, {})
    ForEachVariable(name, new, function(variable, func, i)
        local _, content = debug.getupvalue(func, i)
        local isEmpty = content == nil or type(content) == "table" and next(content) == nil
        if isEmpty and variables[variable] then debug.upvaluejoin(func, i, unpack(variables[variable])) end
    end, {})
    for key, member in pairs(new) do
        if type(old[key]) ~= "function" or IsOf(name, old[key]) then old[key] = member end
    end
end

-- Starts the game over with the changed scripts, "game.chat|game.bag|", in place of those that are downloaded.
function reload.Restart(modules)
    ClientUtil.CacheData("changed scripts", (ClientUtil.GetCacheData("changed scripts") or "") .. modules)
    GameRoot.Instance:Restart()
end

for module in (ClientUtil.GetCacheData("changed scripts") or ""):gmatch("[^|]+") do LoadLater(module) end

return reload
