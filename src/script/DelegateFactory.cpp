/*
 * Rebuilds from the script module lists the set that `CreateDelegate` checks; clearing first makes
 * a repeated `Register` give the same result.
 */
#include "script/DelegateFactory.h"

#include "script/ScriptModules.h"

namespace client {

std::unordered_set<const TypeInfo*> DelegateFactory::dict;

void DelegateFactory::Register() {
    dict.clear();
    for (const ScriptModule& module : ScriptModules())
        for (const ScriptEntry& entry : CallbacksOf(module))
            if (entry.type->takesFunctions) dict.insert(entry.type);
}

}    // namespace client
