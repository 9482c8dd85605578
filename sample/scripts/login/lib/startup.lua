-- The first script of the game. The client runs it when the start files have arrived, and later calls the functions below by
-- their names. The first screen is in login.lua.
require "errors"
local figures = require "figures"
local reload = require "reload"
local profiler = require "profiler"
local login = require "login"
local maps = require "map_list"
local server = require "server"
local sounds = require "sounds"

QualityConfig.QualityLevel = 0    -- the best level; each restart resets it to a lower one
StartRoutine(login.Open)
StartRoutine(figures.Open)

-- Called when the client restarts the game. The client clears everything except our connection.
function GameStop() server.Close() end

function GameFocus(hasFocus) end
function GamePause(isPaused) end
function GameUpdate() end
function ApplicationQuit() end
function OnPipelineMonitorRenderBegin() end
function GetMainRoleLevel() return 1 end
function PlayAudio(bundle, asset) sounds.Play(asset) end    -- the sound of a click

-- The client calls this as soon as the server names a scene, to find the scene's map.
function RsceneEngine_GetSceneName(scene)
    local map = maps[scene]
    if not map then return "" end
    server.SetPatient(true)    -- until travel.lua gets the message
    return map.name
end

-- For the developers' tools.
function ExecuteGm(command)
    local run, problem = loadstring(command)
    if not run then return print_error(problem) end
    print_log(run())
end
function SendInfoToLuaConsole(text) print_log(text) end
function OnLuaFileChange(path) end
function GetDebugTrackback() return debug.traceback() end
function CheckMemoryLeak() end
function Collectgarbage(option) return collectgarbage(option) end
local mostMemory = 0
function GetLuaMemoryInfo()    -- current and highest memory use in kB
    local now = collectgarbage "count"
    mostMemory = math.max(mostMemory, now)
    return Vector2(now, mostMemory)
end
function GetLuaProfileName() return "sample" end
function StartLuaProfile(kind) profiler.Start(kind) end
function StopLuaProfile() return profiler.Stop() end
function GetLuaProfileInfo() return profiler.Read() end
function CheckProfileIsNeedComplete() return profiler.IsFull() end
function ExecuteHotUpdate(module) reload.Update(module) end
function ExecuteQuickRestart(modules) reload.Restart(modules) end
function WebGLRuntimeAnalyzeCallback(kind, first, second) end
function GetAbMd5(bundle) return "" end
function GetAbSize(bundle) return 0 end
function GetABExtension(bundle) return "" end
