-- Logs script errors with a prefix by which the client's report counts them.
local errors = {}

local function Report(problem) print_error("[Lua报错] " .. debug.traceback(tostring(problem), 2)) end

-- Wraps a function so that its errors are logged and don't reach the caller.
function errors.Guard(call)
    return function(...) return select(2, xpcall(call, Report, ...)) end
end

local start = StartRoutine
function StartRoutine(call, ...) return start(errors.Guard(call), ...) end

return errors
