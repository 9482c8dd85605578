-- Loads scripts that a developer has changed into the running game. They are in the folder "Game/Lua" of the app, with the same
-- paths as in the sources: "game/chat.lua".
local reload = {}
local folder = Engine.DeviceFacts.packagePath .. "/Game/Lua/"

local function Load(module) return assert(loadfile(folder .. module:gsub("%.", "/") .. ".lua")) end
local function NameOf(module) return module:match("[^.]*$") end
local function LoadLater(module) package.preload[NameOf(module)] = function(...) return Load(module)(...) end end

-- Whether a function was defined in this module. Modules may also contain functions that other modules have stored there.
local function IsOf(name, func) return debug.getinfo(func, "S").source:match("([^/@]*)%.lua$") == name end

-- Calls the function with each upvalue of a module's functions, including those of its local functions.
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

-- Replaces a module's functions by the new ones. Local variables that the file leaves empty keep their values from the game.
function reload.Update(module)
    local name = NameOf(module)
    local old = package.loaded[name]
    if old == nil then return LoadLater(module) end
    local new = Load(module)(name)
    if type(old) ~= "table" or type(new) ~= "table" then return end    -- only global functions, which `Load` has already replaced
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

-- Restarts the game with the changed scripts, such as "game.chat|game.bag|", instead of the downloaded ones.
function reload.Restart(modules)
    ClientUtil.CacheData("changed scripts", (ClientUtil.GetCacheData("changed scripts") or "") .. modules)
    GameRoot.Instance:Restart()
end

for module in (ClientUtil.GetCacheData("changed scripts") or ""):gmatch("[^|]+") do LoadLater(module) end

return reload
