-- Errors of the scripts reach the log with a mark, by which the client's report counts them.
local errors = {}

local function Report(problem) print_error("[Lua报错] " .. debug.traceback(tostring(problem), 2)) end

-- The same function, but its errors end here.
function errors.Guard(call)
    return function(...) return select(2, xpcall(call, Report, ...)) end
end

local start = StartRoutine
function StartRoutine(call, ...) return start(errors.Guard(call), ...) end

return errors
